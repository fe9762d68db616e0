import { Injectable, effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { AuthService } from './core/session/auth.service';
import { QuestionsService } from './core/ui/questions.service';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

/** When the server ends the session, the user signs in again and goes on where he stood. */
@Injectable({ providedIn: 'root' })
export class SignInAgainService {
  private readonly auth = inject(AuthService);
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
    const answer = await this.questions.choose({ header, message }, ['Sign in']);
    this.auth.sessionEnded.set(undefined);
    if (!answer) return;
    const permitType = this.auth.currentUserHR()?.permit_type;
    const modules = Object.values(SIGN_IN_MODULES);
    const { address } = modules.find((module) => module.permitType === permitType) ?? modules[0];
    await this.router.navigate([address], { queryParams: { then: this.router.url }, replaceUrl: true });
  }
}
