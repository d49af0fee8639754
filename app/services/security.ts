import { Injectable } from '@angular/core';

/** The session that the shell hands over: tokens, profile, roles. */
@Injectable({ providedIn: 'root' })
export class Security {
  getAccessToken(): string | null {
    return sessionStorage.getItem('accessToken');
  }

  /** The key of the selected profile. */
  getModuleKey(): string | null {
    return sessionStorage.getItem('moduleKey');
  }

  getSecurityHeaders(): Record<string, string> {
    const token = this.getAccessToken();
    return token ? { Authorization: `Bearer ${token}`, PrivateKey: this.getModuleKey() ?? '' } : {};
  }
}
