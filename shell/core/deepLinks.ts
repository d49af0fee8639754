import { DefaultUrlSerializer, type UrlTree } from '@angular/router';

/** Links in notifications and letters name a post behind a '#': here they are addresses as all others. */
export class DeepLinkUrlSerializer extends DefaultUrlSerializer {
  override parse(url: string): UrlTree {
    return super.parse(url.replace(/^\/?#\/(?=(post|wallPost)\/)/, ''));
  }
}
