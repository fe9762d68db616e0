/*
 * Importing this registers all exported drawings with Ionicons under their export names.
 */
import { addIcons } from 'ionicons';
import * as drawings from './icon-drawings';

addIcons({ ...drawings });
