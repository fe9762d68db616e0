import { Injectable, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { AuthService } from './core/session/auth.service';
import { personInRole } from './core/session/sign-in-record';
import { DialogsService } from './core/ui/dialogs.service';
import { QuestionsService } from './core/ui/questions.service';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

/** The home screen, the sign-ins, what comes before them, and offline work need no session. */
const WITHOUT_SESSION = /^\/(landing|version|enroll|confirm-password|tabs-offline)/;

/** When the server ends the session, the user signs in again and goes on where he stood. */
@Injectable({ providedIn: 'root' })
export class SignInAgainService {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogsService);
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);

  constructor() {
    effect(() => {
      const words = this.auth.sessionEnded();
      if (words) untracked(() => void this.ask(words));
    });
  }

  private async ask(header: string): Promise<void> {
    const message = 'What you have entered is kept.';
    const isAtWork = !WITHOUT_SESSION.test(this.router.url);
    // The overlay of what still waits for the server would cover the question.
    if (isAtWork) this.auth.endPending();
    const answer = isAtWork && (await this.questions.choose({ header, message }, ['Sign in']));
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
