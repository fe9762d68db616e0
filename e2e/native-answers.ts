import { randomUUID } from 'node:crypto';
import type { NativePhone } from './native-phone.ts';
import { NativeFailure, type Platform } from './phone-files.ts';

/** What the client gives with its calls. */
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

/** The user has closed what was in front of the client. */
const CLOSED = {
  camera: new NativeFailure("Couldn't take photo because the process was canceled.", 'OS-PLUG-CAMR-0006'),
  gallery: new NativeFailure(
    "Couldn't choose media from the gallery because the process was canceled.",
    'OS-PLUG-CAMR-0020',
  ),
  files: new NativeFailure('pickFiles canceled.'),
};

/** A picture as the camera's plugin tells of it, but for its thumbnail, which the client has no use for. */
function picture(phone: NativePhone, path: string, content: Buffer): object {
  phone.files.content.set(path, content);
  return { type: 0, uri: phone.address(path), webPath: phone.webPath(path) };
}

const NOT_LOCATED = {
  off: new NativeFailure('Location services are not enabled.', 'OS-PLUG-GLOC-0007'),
  forbidden: new NativeFailure('Location permission request was denied.', 'OS-PLUG-GLOC-0003'),
  late: new NativeFailure('Could not obtain location in time.', 'OS-PLUG-GLOC-0010'),
};
const UNIMPLEMENTED = new NativeFailure('not implemented', 'UNIMPLEMENTED');

/**
 * What the native sides of the plugins answer, as their sources say: plugin, method, answer. Where the platforms differ
 * each has its own, with the reason why a phone gives it. A method that isn't here is not implemented on a phone.
 */
export const NATIVE_ANSWERS: Record<string, Record<string, Answer | Record<Platform, Answer>>> = {
  Camera: {
    takePhoto: {
      // The camera app's untouched file: the target size and the turning are in the thumbnail alone.
      android: async (phone) => {
        const { buffer } = await phone.asked(CLOSED.camera);
        return picture(phone, `${phone.files.folders['CACHE']}/PIC_20261223_${phone.count()}.jpg`, buffer);
      },
      // The system hands over a picture, not a file: what is written then is a new JPEG, small and upright.
      ios: async (phone, { targetWidth, targetHeight }) => {
        const { buffer } = await phone.asked(CLOSED.camera);
        const drawn = await phone.drawn(buffer, Math.min(targetWidth, targetHeight));
        return picture(phone, `${phone.files.folders['TEMPORARY']}/picture_${phone.count()}.jpeg`, drawn);
      },
    },
    // The target size counts for nothing.
    chooseFromGallery: async (phone) => {
      const { name, buffer } = await phone.asked(CLOSED.gallery);
      const path = {
        // Without a right to all pictures it is a copy.
        android: `${phone.files.folders['CACHE']}/${randomUUID()}.${name.replace(/.*\./, '')}`,
        // The library's own file, mostly a HEIC.
        ios: `/var/mobile/Media/DCIM/100APPLE/${name}`,
      }[phone.platform];
      return { results: [picture(phone, path, buffer)] };
    },
  },

  FilePicker: {
    pickFiles: async (phone) => {
      const { name, mimeType, buffer } = await phone.asked(CLOSED.files);
      const path = {
        // Another app lends the document: its address has no extension, only the pick tells its name and type.
        android: `content://com.android.providers.media.documents/document/document%3A${phone.count()}`,
        // The plugin's copy, under its own name.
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
    // An iPhone's addresses of folders end with a slash.
    getUri: ({ files, platform }, { path, directory }) => ({
      uri: files.address(files.path(path, directory)) + (platform === 'ios' && !path ? '/' : ''),
    }),
    // The bridge carries texts alone: bytes come as base64, and go so.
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
    // What had the name before is gone first.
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
    // Both platforms write later, and tell nobody when they can't: on a full phone it is lost with the next start.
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
    // An inexact position comes like any other: only its `accuracy`, in metres, tells.
    getCurrentPosition: ({ position, location, platform }) => {
      if (location === 'on') return { timestamp: Date.now(), coords: position };
      // An Android phone offers to switch it on. After a "No, thanks" it searches all the same.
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
    // It goes with the journey's clock, whatever the time is set to.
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
    // The token comes after the answer, as an event. Without a network an iPhone says nothing.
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
