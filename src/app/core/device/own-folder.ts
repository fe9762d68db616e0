import { Capacitor } from '@capacitor/core';
import { Directory } from '@capacitor/filesystem';

/** Where the app's own files lie. An iPhone copies any other folder to its owner's cloud. */
export function ownFolder(): { directory: Directory } {
  return { directory: Capacitor.getPlatform() === 'ios' ? Directory.LibraryNoCloud : Directory.Data };
}
