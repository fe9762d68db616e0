import { createAnimation, initialize } from '@ionic/core/components';
import './icons';

/** Dialogs close without an animation: a tap during it would reach the screen below before the dialog's result. */
const closeAtOnce = () => createAnimation();

/** Sets Ionic up. Parts of the client that use Ionic import this. The first screen doesn't, so that it loads faster. */
initialize({ mode: 'md', alertLeave: closeAtOnce, modalLeave: closeAtOnce });
