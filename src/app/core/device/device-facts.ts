import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { version } from '../../../../package.json';

interface DeviceFacts {
  manufacturer: string;
  model: string;
  osVersion: string;
  operatingSystem: string;
  uniqueId: string;
}

/** The id for a browser that is too full to store one. */
let idOfThisRun: string | undefined;

export async function deviceFacts(): Promise<DeviceFacts> {
  const [info, { identifier }] = await Promise.all([
    Device.getInfo(),
    Device.getId().catch(() => ({ identifier: (idOfThisRun ??= crypto.randomUUID()) })),
  ]);
  const { manufacturer, model, osVersion, operatingSystem } = info;
  return { manufacturer, model, osVersion, operatingSystem, uniqueId: identifier };
}

/** The version of the installed app; in a browser, that of the source code. */
export async function installedVersion(): Promise<string> {
  return Capacitor.isNativePlatform() ? (await App.getInfo()).version : version;
}
