namespace Vantrel.Core;

/// <summary>The languages that a player can choose: that of the system, or one by its code in <see cref="GameLanguage"/>.</summary>
public enum ELangOption
{
    system_lang = 0, cn = 1, en = 2, ru = 3, trcn = 4, ua = 5, jp = 6, ko = 7, de = 8, fr = 9, pt = 10, tr = 11, pl = 12, vi = 13, ms = 14
}
