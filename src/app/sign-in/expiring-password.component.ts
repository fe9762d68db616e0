import { Component } from '@angular/core';

@Component({ selector: 'app-expiring-password', template: `` })
export class ExpiringPasswordComponent {}
