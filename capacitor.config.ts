import type { CapacitorConfig } from '@capacitor/cli';

export default {
  appId: 'com.zuvo.client',
  appName: 'Zuvo',
  webDir: 'dist/client',
  plugins: {
    // The longest time in milliseconds. The client hides the splash screen as soon as the home screen has loaded.
    SplashScreen: { launchShowDuration: 3000 },
  },
} satisfies CapacitorConfig;
