import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';
import { pressBackButton } from '../../../testing/press-back-button';
import { CommonService } from './common.service';
import { ConfigService } from './config.service';
import { UserService } from './user.service';

describe('CommonService', () => {
  let common: CommonService;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [{ provide: ConfigService, useValue: {} }],
    });
    common = TestBed.inject(CommonService);
  });

  it.each([
    ['20.0', '20', true],
    ['21', '20.2.5', false],
    ['4.0', undefined, false],
  ])('needs API version %s of a server with %s: %s', async (required, version, isMet) => {
    vi.spyOn(TestBed.inject(UserService), 'getMobileAPIVersion').mockResolvedValue(version);
    expect(await common.isMobileAPIVersionGTE(required)).toBe(isMet);
  });

  it('accepts file names whose points stand between other characters', () => {
    const good = ['job 12 photo', 'site.plan.north', 'ab.cd.ef', 'x'];
    const bad = [undefined, '', '0', '   ', 'a.b.c', '.hidden', 'a..b', 'end.'];
    expect([...good, ...bad].filter(name => common.validateFileName(name))).toEqual(good);
  });

  it('takes a forbidden character back as it is typed', () => {
    const field = document.createElement('input');
    field.addEventListener('input', event => common.sanitizeFileName(event));
    for (const character of 'rep:ort/') {
      field.value += character;
      field.dispatchEvent(new Event('input'));
    }
    expect(field.value).toBe('report');
  });

  it('reads a number from what was typed', () => {
    expect(['0012', '12a3', 0, '', null].map(value => common.sanitizeNumber(value))).toEqual([12, 123, 0, '', null]);
  });

  it('escapes a search text once', () => {
    expect(common.santiseSqliteSearString(" 50%_off! [it's] ")).toBe("50!%!_off!! ![it's!]");
  });

  it('turns markup into text and text into markup', () => {
    expect(common.convertHtml2text('Line&nbsp;1<BR />Line 2<b\n>,</b> &lt;open&gt;</div>')).toBe(
      'Line 1\r\nLine 2, &lt;open&gt;\r\n',
    );
    expect(common.escapeHtml('x < y & z')).toBe('x&nbsp;&#60;&nbsp;y&nbsp;&#38;&nbsp;z');
    expect(common.makeHtmlSafeTextWithNewLines('x <  y\né')).toBe('x &#60;&nbsp; y<br>&#233;');
  });

  it('merges records that share either key, never by a key that both lack', () => {
    type Item = { tarVEXId?: number; id?: string | null; name?: string };
    const merge = (first: Item[], second: Item[]) => common.arraysMergeOnKey(first, second, 'tarVEXId', 'id');
    expect(
      merge(
        [{ tarVEXId: 1, name: 'old' }, { id: 'b' }, { tarVEXId: 3, id: null }],
        [
          { id: null, name: 'nobody' },
          { tarVEXId: 1, name: 'new' },
          { id: 'b', name: 'local' },
        ],
      ),
    ).toEqual([
      { tarVEXId: 1, name: 'new' },
      { id: 'b', name: 'local' },
      { tarVEXId: 3, id: null },
    ]);
  });

  it('keeps the back button from everybody else until each lock is taken back', () => {
    const goBack = vi.fn();
    const platform = TestBed.inject(Platform);
    platform.backButton.subscribeWithPriority(100, goBack);
    common.disableHardwareBackButton();
    pressBackButton();
    expect(goBack).not.toHaveBeenCalled();
    common.enableHardwareBackButton();
    pressBackButton();
    expect(goBack).toHaveBeenCalledOnce();
  });
});
