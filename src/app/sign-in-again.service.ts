import { Injectable, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { AuthService } from './core/session/auth.service';
import { personInRole } from './core/session/sign-in-record';
import { DialogsService } from './core/ui/dialogs.service';
import { QuestionsService } from './core/ui/questions.service';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

/** The home screen, the sign-ins, the screens before them, and offline work need no session. */
const WITHOUT_SESSION = /^\/(landing|version|enroll|confirm-password|tabs-offline)/;

/** When the server ends the session, asks the user to sign in again, and then returns to the same screen. */
@Injectable({ providedIn: 'root' })
export class SignInAgainService {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  constructor() {
    effect(() => {
      const reason = this.auth.sessionEnded();
      if (reason) untracked(() => void this.ask(reason));
    });
  }

  private async ask(header: string): Promise<void> {
    const message = 'What you have entered is kept.';
    const needsSession = !WITHOUT_SESSION.test(this.router.url);
    // Ends the actions that wait for the server: their overlay would cover the question.
    if (needsSession) this.auth.endPending();
    const answer = needsSession && (await this.questions.choose({ header, message }, ['Sign in']));
    this.auth.sessionEnded.set(undefined);
    if (!answer) return;
    await this.dialogs.closeAll();
    await this.questions.closeAll();
    const record = this.auth.currentUserHR();
    const modules = Object.values(SIGN_IN_MODULES);
    const { address } = modules.find((module) => module.permitType === record?.permit_type) ?? modules[0];
    const queryParams = { then: this.router.url, whose: record && personInRole(record) };
    await this.router.navigate([address], { queryParams, replaceUrl: true });
  }
}
