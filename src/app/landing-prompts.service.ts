import { Injectable, inject } from '@angular/core';
import { AuthService } from './core/session/auth.service';
import { VocComponent } from './core/shell/voc.component';
import { VocService } from './core/shell/voc.service';
import { BackService } from './core/ui/back.service';
import { DialogsService } from './core/ui/dialogs.service';
import { isCovered } from './core/ui/focus.service';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

/** The first screens of all roles. With a query in the address, the user has just finished a step and isn't prompted. */
const LANDINGS = new Set(
  Object.values(SIGN_IN_MODULES).flatMap(({ roles }) => roles.map(({ landing }) => landing)),
);

const CHECK_INTERVAL = 500;

/** Prompts on the first screen of the user's role: to renew an expiring password, and to give feedback. */
@Injectable({ providedIn: 'root' })
export class LandingPromptsService {
  private readonly auth = inject(AuthService);
  private readonly back = inject(BackService);
  private readonly voc = inject(VocService);
  private readonly dialogs = inject(DialogsService);
  private arrivals = 0;

  async checkCurrentPage(url: string): Promise<void> {
    const arrival = ++this.arrivals;
    if (!LANDINGS.has(url)) return;
    const user = (await this.auth.getCurrentUser())?.user;
    if (user?.password_status === 'EXPIRING') {
      const { ExpiringPasswordComponent } = await import('./sign-in/expiring-password.component');
      void this.dialogs.open(ExpiringPasswordComponent, {}, 'small-dialog');
    }
    if (!user || !(await this.voc.isDue())) return;
    await this.untilIdle();
    // Not if the user has opened another screen since.
    if (arrival === this.arrivals) void this.dialogs.open(VocComponent);
  }

  /** Waits until two checks in a row find the user idle: a tap on a button first takes the focus from a text field. */
  private async untilIdle(): Promise<void> {
    for (let idle = 0; idle < 2; idle = this.isBusy() ? 0 : idle + 1) {
      await new Promise((next) => setTimeout(next, CHECK_INTERVAL));
    }
  }

  /** Whether the user is typing, has a dialog open, or waits for the server. */
  private isBusy(): boolean {
    const isTyping = !!document.activeElement?.matches('input, textarea, select');
    return isTyping || this.back.isBlocked() || isCovered(document.querySelector('h1'));
  }
}
