import { randomUUID } from 'node:crypto';
import type { NativePhone } from './native-phone.ts';
import { NativeFailure, type Platform } from './phone-files.ts';

/** The options of the client's calls to native plugins. */
export interface CallOptions {
  path: string;
  directory?: string;
  data: string;
  encoding?: BufferEncoding;
  recursive?: boolean;
  from: string;
  to: string;
  toDirectory?: string;
  key: string;
  value: string;
  prefixedKey: string;
  prefix: string;
  targetWidth: number;
  targetHeight: number;
  latitude: number;
  longitude: number;
  url: string;
}

type Answer = (phone: NativePhone, options: CallOptions) => unknown;

const nothing: Answer = () => undefined;

/** The errors when the user closes the camera, the gallery or the file picker. */
const CLOSED = {
  camera: new NativeFailure("Couldn't take photo because the process was canceled.", 'OS-PLUG-CAMR-0006'),
  gallery: new NativeFailure(
    "Couldn't choose media from the gallery because the process was canceled.",
    'OS-PLUG-CAMR-0020',
  ),
  files: new NativeFailure('pickFiles canceled.'),
};

/** Stores a picture, and returns the camera plugin's result. The client uses the thumbnail only if it can't draw the picture. */
function picture(phone: NativePhone, path: string, content: Buffer, thumbnail?: Buffer): object {
  phone.files.content.set(path, content);
  const small = thumbnail?.toString('base64');
  return { type: 0, uri: phone.address(path), webPath: phone.webPath(path), thumbnail: small };
}

const NOT_LOCATED = {
  off: new NativeFailure('Location services are not enabled.', 'OS-PLUG-GLOC-0007'),
  forbidden: new NativeFailure('Location permission request was denied.', 'OS-PLUG-GLOC-0003'),
  late: new NativeFailure('Could not obtain location in time.', 'OS-PLUG-GLOC-0010'),
};
const UNIMPLEMENTED = new NativeFailure('not implemented', 'UNIMPLEMENTED');

/**
 * The native side of each plugin method, by plugin and method, according to the plugins' sources. Methods that differ between
 * the platforms have one function for each. A method that is missing here isn't implemented on phones.
 */
export const NATIVE_ANSWERS: Record<string, Record<string, Answer | Record<Platform, Answer>>> = {
  Camera: {
    takePhoto: {
      // The camera app's original file: only the thumbnail is resized and rotated.
      android: async (phone) => {
        const { buffer } = await phone.waitForFile(CLOSED.camera);
        return picture(phone, `${phone.files.folders['CACHE']}/PIC_20261223_${phone.newId()}.jpg`, buffer);
      },
      // The system returns an image, not a file. The plugin writes it as a new JPEG, resized and upright.
      ios: async (phone, { targetWidth, targetHeight }) => {
        const { buffer } = await phone.waitForFile(CLOSED.camera);
        const drawn = await phone.resize(buffer, Math.min(targetWidth, targetHeight));
        return picture(phone, `${phone.files.folders['TEMPORARY']}/picture_${phone.newId()}.jpeg`, drawn);
      },
    },
    // The target size is ignored.
    chooseFromGallery: async (phone) => {
      const { name, buffer, thumbnail } = await phone.waitForFile(CLOSED.gallery);
      const path = {
        // A copy, because the client has no permission to read the gallery.
        android: `${phone.files.folders['CACHE']}/${randomUUID()}.${name.replace(/.*\./, '')}`,
        // The photo library's original file, usually a HEIC.
        ios: `/var/mobile/Media/DCIM/100APPLE/${name}`,
      }[phone.platform];
      return { results: [picture(phone, path, buffer, thumbnail)] };
    },
  },

  FilePicker: {
    pickFiles: async (phone) => {
      const { name, mimeType, buffer } = await phone.waitForFile(CLOSED.files);
      const path = {
        // The document belongs to another app. Its address has no extension: only this result has its name and type.
        android: `content://com.android.providers.media.documents/document/document%3A${phone.newId()}`,
        // The plugin's copy, with the original name.
        ios: `${phone.files.folders['CACHE']}/${randomUUID().toUpperCase()}/${name}`,
      }[phone.platform];
      phone.files.content.set(path, buffer);
      const address = path.startsWith('/') ? phone.files.address(path) : path;
      return {
        files: [{ name, mimeType, path: address, webPath: phone.webPath(path), size: buffer.length }],
      };
    },
  },

  Filesystem: {
    // On an iPhone, a folder's address ends with a slash.
    getUri: ({ files, platform }, { path, directory }) => ({
      uri: files.address(files.path(path, directory)) + (platform === 'ios' && !path ? '/' : ''),
    }),
    // The bridge transfers only text, so binary data is in base64.
    readFile: ({ files }, { path, directory, encoding = 'base64' }) => ({
      data: files.read(files.path(path, directory)).toString(encoding),
    }),
    writeFile: ({ files }, { path, directory, data, encoding = 'base64', recursive }) => {
      const file = files.path(path, directory);
      files.write(file, Buffer.from(data.replace(/^data:.*?,/, ''), encoding), recursive);
      return { uri: files.address(file) };
    },
    deleteFile: ({ files }, { path, directory }) => files.remove(files.path(path, directory)),
    copy: ({ files }, { from, directory, to, toDirectory = directory }) => {
      const file = files.path(to, toDirectory);
      files.write(file, files.read(files.path(from, directory)));
      return { uri: files.address(file) };
    },
    // Replaces an existing file.
    rename: ({ files }, { from, directory, to, toDirectory = directory }) => {
      const [old, file] = [files.path(from, directory), files.path(to, toDirectory)];
      files.content.set(file, files.read(old));
      files.remove(old);
    },
    mkdir: ({ files }, { path, directory }) => files.make(files.path(path, directory)),
    rmdir: ({ files }, { path, directory, recursive }) =>
      files.removeFolder(files.path(path, directory), recursive),
    readdir: ({ files }, { path, directory }) => ({
      files: files.list(files.path(path, directory)).map((found) => ({
        name: found.replace(/.*\//, ''),
        type: files.isFolder(found) ? 'directory' : 'file',
        size: files.content.get(found)?.length ?? 0,
        uri: files.address(found),
      })),
    }),
    stat: ({ files }, { path, directory }) => {
      const file = files.path(path, directory);
      return { type: 'file', size: files.read(file).length, uri: files.address(file) };
    },
  },

  Preferences: {
    get: ({ preferences }, { key }) => ({ value: preferences.get(key) ?? null }),
    // Both platforms write later, and don't report errors: on a full phone, the value is lost at the next start.
    set: ({ preferences }, { key, value }) => void preferences.set(key, value),
    remove: ({ preferences }, { key }) => void preferences.delete(key),
    keys: ({ preferences }) => ({ keys: [...preferences.keys()] }),
  },

  SecureStorage: {
    internalGetItem: ({ secrets }, { prefixedKey }) => ({ data: secrets.get(prefixedKey) ?? null }),
    internalSetItem: ({ secrets }, { prefixedKey, data }) => void secrets.set(prefixedKey, data),
    internalRemoveItem: ({ secrets }, { prefixedKey }) => ({ success: secrets.delete(prefixedKey) }),
    internalGetPrefixedKeys: ({ secrets }, { prefix }) => ({
      keys: [...secrets.keys()].filter((key) => key.startsWith(prefix)),
    }),
  },

  Network: {
    getStatus: ({ network }) => network,
  },

  Geolocation: {
    // An inexact position is no error: only its `accuracy`, in metres, shows it.
    getCurrentPosition: ({ position, location, platform }) => {
      if (location === 'on') return { timestamp: Date.now(), coords: position };
      // Android asks the user to turn location on. If the user declines, it still searches, until the timeout.
      throw location === 'off' && platform === 'android' ? NOT_LOCATED.late : NOT_LOCATED[location];
    },
    checkPermissions: ({ location }) => {
      if (location === 'off') throw NOT_LOCATED.off;
      const state = location === 'forbidden' ? 'denied' : 'granted';
      return { location: state, coarseLocation: state };
    },
  },
  Geocoder: {
    addressesAt: (phone, { latitude, longitude }) => phone.addresses(latitude, longitude),
  },

  Device: {
    getId: () => ({ identifier: 'a1b2c3d4e5f60718' }),
    getInfo: {
      android: () => ({
        manufacturer: 'samsung',
        model: 'SM-A546E',
        operatingSystem: 'android',
        osVersion: '15',
        platform: 'android',
      }),
      ios: () => ({
        manufacturer: 'Apple',
        model: 'iPhone15,4',
        operatingSystem: 'ios',
        osVersion: '18.5',
        platform: 'ios',
      }),
    },
  },
  SteadyClock: {
    // This clock advances with the journey's clock, but ignores changes of the set time.
    now: ({ page }) => page.evaluate(() => ({ milliseconds: performance.timeOrigin + performance.now() })),
  },

  App: {
    getInfo: () => ({ name: 'Zuvo', id: 'com.zuvo.client', build: '1', version: '1.0.0' }),
  },
  SplashScreen: { hide: nothing },
  SystemBars: { setStyle: nothing },
  Keyboard: {
    setAccessoryBarVisible: { android: () => Promise.reject(UNIMPLEMENTED), ios: nothing },
  },
  PushNotifications: {
    checkPermissions: ({ notifications }) => ({ receive: notifications }),
    requestPermissions: ({ notifications }) => ({ receive: notifications }),
    // The token arrives later, as an event. Without a network, an iPhone sends no event.
    register: (phone) => {
      const event = phone.network.connected ? 'registration' : 'registrationError';
      if (event === 'registrationError' && phone.platform === 'ios') return;
      void phone.report('PushNotifications', event, {
        value: 'a-phones-token',
        error: 'SERVICE_NOT_AVAILABLE',
      });
    },
  },
  AppLauncher: {
    openUrl: ({ opened }, { url }) => {
      opened.push(url);
      return { completed: true };
    },
  },
};
