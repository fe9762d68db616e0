import { Component, inject } from '@angular/core';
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
  protected readonly faces = inject(FaceRecognitionService);
  protected readonly run = action((check: () => Promise<unknown>) => check());
  protected readonly checks = [
    { name: 'Sign-in', run: () => this.faces.takePhotoAndVerify({ signIn: true }) },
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
