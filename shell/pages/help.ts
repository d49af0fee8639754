import { Location } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { DomSanitizer } from '@angular/platform-browser';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { Icon } from '#kit/icons/icon';
import { AppConfig } from '../core/config.ts';
import { defaultUrl } from '../core/profileStep.ts';

/** The support site, inside the application. */
@Component({
  selector: 'app-help',
  imports: [Icon, MatIconButton, TranslatePipe],
  template: `
    <header>
      <button matIconButton type="button" [attr.aria-label]="'BACK' | translate" (click)="back()">
        <app-icon name="fa-arrow-left" />
      </button>
      <h1>{{ 'HELP' | translate }}</h1>
    </header>
    <iframe title="Aide" [src]="address"></iframe>
  `,
  styleUrl: './smallPage.scss',
})
export class HelpPage {
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  protected readonly address = inject(DomSanitizer).bypassSecurityTrustResourceUrl(
    inject(AppConfig).environment.links.support,
  );

  /** Opened by its address, the page has nothing to go back to. */
  protected back(): void {
    if (this.router.lastSuccessfulNavigation()?.previousNavigation) this.location.back();
    else void this.router.navigateByUrl(defaultUrl);
  }
}
