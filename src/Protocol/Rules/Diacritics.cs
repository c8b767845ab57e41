using System.Collections.Frozen;
using System.Text;

namespace Vantrel.Protocol;

/// <summary>
/// Composes and removes diacritics, as in é, ễ and й (Unicode's canonical composition, NFC). Game and server are built without the runtime's
/// tables for this, so the class has its own, for the letters of the game's languages.
/// </summary>
public static class Diacritics
{
    private const char FirstMark = '\u0300', LastMark = '\u036F';

    /// <summary>For each mark, pairs of a letter without the mark and the same letter with it.</summary>
    private static readonly (char Mark, string Pairs)[] Table =
    [
        ('\u0300', "AÀEÈIÌOÒUÙaàeèiìoòuùÂẦâầĂẰăằÊỀêềÔỒôồƠỜơờƯỪưừYỲyỳЕЀИЍеѐиѝ"),   // grave accent
        ('\u0301', "AÁEÉIÍOÓUÚYÝaáeéiíoóuúyýCĆcćLĹlĺNŃnńRŔrŕSŚsśZŹzźÂẤâấĂẮăắÊẾêếÔỐôốƠỚơớƯỨưứГЃКЌгѓкќ"),   // acute accent
        ('\u0302', "AÂEÊIÎOÔUÛaâeêiîoôuûCĈcĉGĜgĝHĤhĥJĴjĵSŜsŝWŴwŵYŶyŷẠẬạậẸỆẹệỌỘọộ"),   // circumflex accent
        ('\u0303', "AÃNÑOÕaãnñoõIĨiĩUŨuũÂẪâẫĂẴăẵEẼeẽÊỄêễÔỖôỗƠỠơỡƯỮưữYỸyỹ"),   // tilde
        ('\u0304', "AĀaāEĒeēIĪiīOŌoōUŪuū"),   // macron
        ('\u0306', "AĂaăEĔeĕGĞgğIĬiĭOŎoŏUŬuŭẠẶạặУЎИЙийуў"),   // breve
        ('\u0307', "CĊcċEĖeėGĠgġIİZŻzż"),   // dot above
        ('\u0308', "AÄEËIÏOÖUÜaäeëiïoöuüyÿYŸЕЁІЇеёії"),   // diaeresis
        ('\u0309', "AẢaảÂẨâẩĂẲăẳEẺeẻÊỂêểIỈiỉOỎoỏÔỔôổƠỞơởUỦuủƯỬưửYỶyỷ"),   // hook above
        ('\u030A', "AÅaåUŮuů"),   // ring above
        ('\u030B', "OŐoőUŰuű"),   // double acute accent
        ('\u030C', "CČcčDĎdďEĚeěLĽlľNŇnňRŘrřSŠsšTŤtťZŽzž"),   // caron
        ('\u031B', "OƠoơUƯuư"),   // horn
        ('\u0323', "AẠaạEẸeẹIỊiịOỌoọƠỢơợUỤuụƯỰưựYỴyỵ"),   // dot below
        ('\u0326', "SȘsșTȚtț"),   // comma below
        ('\u0327', "CÇcçGĢgģKĶkķLĻlļNŅnņRŖrŗSŞsşTŢtţ"),   // cedilla
        ('\u0328', "AĄaąEĘeęIĮiįUŲuų")   // ogonek
    ];

    /// <summary>Pairs of a letter and the plain letter by which it is searched and sorted.</summary>
    private const string Alike = "ŁLłlĐDđdØOøoıiÆAæaŒOœoßsІИіиЇИїиЄЕєеҐГґг";

    private static readonly FrozenDictionary<(char Letter, char Mark), char> Composed =
        Table.SelectMany(static row => row.Pairs.Chunk(2).Select(pair => KeyValuePair.Create((pair[0], row.Mark), pair[1]))).ToFrozenDictionary();

    private static readonly FrozenDictionary<char, (char Letter, char Mark)> Parts = Composed.ToFrozenDictionary(static pair => pair.Value, static pair => pair.Key);

    private static readonly FrozenDictionary<char, char> Plain = Parts.Keys.Select(static letter => KeyValuePair.Create(letter, WithoutMarks(letter)))
        .Concat(Alike.Chunk(2).Select(static pair => KeyValuePair.Create(pair[0], pair[1]))).ToFrozenDictionary();

    /// <summary>Composes letters with the marks behind them, as some keyboards type them. So the same word is the same text, however it was typed.</summary>
    public static string Compose(string text)
    {
        if (!text.AsSpan().ContainsAnyInRange(FirstMark, LastMark))
            return text;

        var composed = new StringBuilder(text.Length);
        foreach (char next in text)
        {
            if (next is >= FirstMark and <= LastMark && composed.Length > 0 && Join(composed[^1], next) is { } letter)
                composed[^1] = letter;
            else
                composed.Append(next);
        }

        return composed.ToString();
    }

    /// <summary>The letter without diacritics, in lower case and of the usual width: what é, É, ｅ and e have in common.</summary>
    public static char Fold(char letter)
    {
        letter = ToHalfWidth(letter);
        return char.ToLowerInvariant(Plain.GetValueOrDefault(letter, letter));
    }

    /// <inheritdoc cref="Fold(char)"/>
    public static string Fold(string text)
    {
        text = Compose(text);
        return string.Create(text.Length, text, static (folded, text) =>
        {
            for (int i = 0; i < folded.Length; i++)
                folded[i] = Fold(text[i]);
        });
    }

    /// <summary>
    /// Replaces full-width characters, as Asian keyboards write them, and others that only look like a plain letter, by the plain one.
    /// </summary>
    public static char ToHalfWidth(char letter) => letter switch
    {
        >= '\uFF01' and <= '\uFF5E' => (char)(letter - '\uFF01' + '!'),
        '\u3000' => ' ',
        '\u212A' => 'K',   // the sign for kelvin
        '\u212B' => 'Å',   // the sign for ångström
        '\u0251' => 'a',
        '\u0261' => 'g',
        _ => letter
    };

    /// <inheritdoc cref="ToHalfWidth(char)"/>
    public static string ToHalfWidth(string text) => string.Concat(text.Select(ToHalfWidth));

    /// <summary>Composes a letter with a mark. Null if the two do not compose. Two marks may come in either order.</summary>
    private static char? Join(char letter, char mark)
    {
        if (Composed.TryGetValue((letter, mark), out char joined))
            return joined;
        return Parts.TryGetValue(letter, out (char Letter, char Mark) parts) && Composed.TryGetValue((parts.Letter, mark), out char other)
            && Composed.TryGetValue((other, parts.Mark), out joined) ? joined : null;
    }

    private static char WithoutMarks(char letter)
    {
        while (Parts.TryGetValue(letter, out (char Letter, char Mark) parts))
            letter = parts.Letter;
        return letter;
    }
}
