import type { CapacitorConfig } from '@capacitor/cli';

export default {
  appId: 'com.zuvo.client',
  appName: 'Zuvo',
  webDir: 'dist/client',
  plugins: {
    // The client takes it away once the home screen stands; this is the longest it may last.
    SplashScreen: { launchShowDuration: 3000 },
  },
} satisfies CapacitorConfig;
