import { Pipe, PipeTransform } from '@angular/core';
import { tellingSiteName } from '../../../areas/customers/telling-site-name';

@Pipe({ name: 'tellingSiteName' })
export class TellingSiteNamePipe implements PipeTransform {
  readonly transform = tellingSiteName;
}
