import { addIcons } from 'ionicons';
import {
  alertCircleOutline,
  cameraOutline,
  checkmarkCircle,
  chevronForward,
  createOutline,
  eyeOffOutline,
  eyeOutline,
  settingsOutline,
  star,
  starOutline,
  warningOutline,
} from 'ionicons/icons';

/** Every icon of the client, so that a screen only names it. */
addIcons({
  alertCircleOutline,
  cameraOutline,
  checkmarkCircle,
  chevronForward,
  createOutline,
  eyeOffOutline,
  eyeOutline,
  settingsOutline,
  star,
  starOutline,
  warningOutline,
});
