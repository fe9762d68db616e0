import { initialize } from '@ionic/core/components';
import './icons';

/** Sets Ionic up. Parts of the client that use Ionic import this. The first screen doesn't, so that it loads faster. */
initialize({ mode: 'md' });
