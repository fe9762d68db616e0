import { initialize } from '@ionic/core/components';
import './icons';

/** Sets Ionic up. Whatever loads first of what uses it imports this; the first screen does without. */
initialize({ mode: 'md' });
