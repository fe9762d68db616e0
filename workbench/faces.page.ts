/*
 * Offers a button for each way to check a face, and one to sign out. The buttons share one action,
 * so while it is busy they are all disabled and two checks can't be started side by side. The line
 * below them shows the face image address that the service currently holds, or nobody.
 */
import { Component, inject } from '@angular/core';
import { AuthService } from '../src/app/core/session/auth.service';
import { action } from '../src/app/core/ui/action';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { FaceRecognitionService } from '../src/app/photos/face-recognition.service';

@Component({
  imports: [ScreenComponent],
  template: `
    <app-screen heading="Face checks">
      @for (check of checks; track check.name) {
        <button class="secondary" [disabled]="run.busy()" (click)="run(check.run)">{{ check.name }}</button>
      }
      <output>Signed by: {{ faces.currentFaceImageUrl() ?? 'nobody' }}</output>
    </app-screen>
  `,
})
export class FacesWorkbenchPage {
  private readonly auth = inject(AuthService);
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly run = action((check: () => Promise<unknown>) => check());
  protected readonly checks = [
    {
      name: 'Sign-in',
      // The session is entered only after the check has resolved; if it rejects, enter isn't
      // called and the error goes to the action.
      run: async () => {
        await this.faces.takePhotoAndVerify({ signIn: true });
        await this.auth.enter();
      },
    },
    { name: 'Chosen person', run: () => this.faces.takePhotoAndVerify({ userId: 'person-kumar' }) },
    { name: 'New password', run: () => this.faces.takePhotoAndVerifyPassword('ali') },
    {
      name: 'High-risk sign-in',
      run: () => this.faces.takePhotoForFaceRecognitionVerificationUsingBase64(),
    },
    {
      name: 'Supervisor',
      run: () => this.faces.takePhotoForFaceRecognitionVerificationUsingFile('person-mei'),
    },
    { name: 'Sign out', run: () => this.faces.loggedOut() },
  ];
}
