import { Injectable, inject } from '@angular/core';
import { AuthService } from './core/session/auth.service';
import { VocComponent } from './core/shell/voc.component';
import { VocService } from './core/shell/voc.service';
import { DialogsService } from './core/ui/dialogs.service';
import { SIGN_IN_MODULES } from './sign-in/sign-in-modules';

/** The first screen of every role. An address with a query is a step's end, not an arrival. */
const LANDINGS = new Set(
  Object.values(SIGN_IN_MODULES).flatMap(({ roles }) => roles.map(({ landing }) => landing)),
);

/** What a user is asked when he arrives at his role's first screen. */
@Injectable({ providedIn: 'root' })
export class LandingPromptsService {
  private readonly auth = inject(AuthService);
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
    // Whoever has gone on to his work by then is left in peace.
    if (user && (await this.voc.isDue()) && arrival === this.arrivals) void this.dialogs.open(VocComponent);
  }
}
