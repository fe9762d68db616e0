import { addIcons } from 'ionicons';
import {
  alertCircleOutline,
  call,
  cameraOutline,
  checkmarkCircle,
  chevronForward,
  closeOutline,
  createOutline,
  eyeOffOutline,
  eyeOutline,
  locateOutline,
  searchOutline,
  settingsOutline,
  star,
  starOutline,
  warningOutline,
} from 'ionicons/icons';

/** Every icon of the client, so that a screen only names it. */
addIcons({
  alertCircleOutline,
  call,
  cameraOutline,
  checkmarkCircle,
  chevronForward,
  closeOutline,
  createOutline,
  eyeOffOutline,
  eyeOutline,
  locateOutline,
  searchOutline,
  settingsOutline,
  star,
  starOutline,
  warningOutline,
});
