/*
 * Checks DataFolderService as on a phone, against a mocked Filesystem whose folder address and
 * free space the tests change. The shared phone object is never reset: the last test leaves isFull
 * true, so a test added after it could not copy files.
 */
import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { DataFolderService } from './data-folder.service';

/** The folder's current address on an iPhone, which changes with updates. */
const phone = vi.hoisted(() => ({ folder: 'file:///first/Documents', isFull: false }));
vi.mock('@capacitor/filesystem', () => ({
  Directory: { Data: 'DATA' },
  Filesystem: {
    getUri: async () => ({ uri: phone.folder }),
    copy: async ({ to }: { to: string }) => {
      if (phone.isFull) throw new Error('No space left on device');
      return { uri: `${phone.folder}/${to}` };
    },
  },
}));

// The service reads the platform once, when it is constructed. In a browser, keep would call fetch
// and writeFile, and the mock has no writeFile.
vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);

test('finds a photo after an update of the app has moved the folder', async () => {
  const kept = await new DataFolderService().keep('file:///tmp/photo-1.jpg');
  expect(kept).toMatch(/^file:\/\/\/first\/Documents\/photo-1\d{13}_\d+\.jpg$/);

  phone.folder = 'file:///second/Documents';
  const folder = new DataFolderService();
  await folder.open();
  expect(folder.locate(kept)).toBe(kept.replace('first', 'second'));
  expect(folder.locate('https://zuvo.example/photo.jpg')).toBe('https://zuvo.example/photo.jpg');
});

test('tells the user to free up space if the phone is full', async () => {
  phone.isFull = true;
  await expect(new DataFolderService().keep('file:///tmp/photo-1.jpg')).rejects.toThrow('Free up space');
});
