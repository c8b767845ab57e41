using System.Globalization;

namespace Vantrel.Server;

/// <summary>Detects names that pass for others (homographs): mixed alphabets and invisible characters, as in Unicode's UTS #39.</summary>
public static class Confusables
{
    /// <summary>Invisible characters that Unicode counts as letters.</summary>
    private const string HangulFillers = "\u115F\u1160\u3164\uFFA0";

    /// <summary>First UTF-16 unit of the mathematical letters: whole alphabets in bold, italics and script.</summary>
    private const char Formula = '\uD835';

    private enum Alphabet { Other, Latin, Greek, Cyrillic, Armenian, Cherokee }

    /// <summary>Makes names equal that differ only in the width of their letters, as Asian keyboards write them, or in repeated blanks.</summary>
    public static string Fold(string name) => PlayerText.CleanLine(Diacritics.ToHalfWidth(name));

    /// <summary>
    /// Whether the name contains an invisible character, one that reverses the text or a mathematical letter, or a word that mixes similar alphabets.
    /// </summary>
    public static bool AreIn(string name)
    {
        Alphabet word = Alphabet.Other;
        foreach (char c in Diacritics.ToHalfWidth(name))
        {
            if (char.IsControl(c) || char.GetUnicodeCategory(c) == UnicodeCategory.Format || c == Formula || HangulFillers.Contains(c))
                return true;

            Alphabet own = AlphabetOf(c);
            if (!char.IsLetter(c))
                word = Alphabet.Other;
            else if (own != Alphabet.Other && word != Alphabet.Other && own != word)
                return true;
            else if (own != Alphabet.Other)
                word = own;
        }

        return false;
    }

    private static Alphabet AlphabetOf(char letter) => letter switch
    {
        < '\u0250' or (>= '\u1E00' and < '\u1F00') => Alphabet.Latin,
        (>= '\u0370' and < '\u0400') or (>= '\u1F00' and < '\u2000') => Alphabet.Greek,
        >= '\u0400' and < '\u0530' => Alphabet.Cyrillic,
        >= '\u0530' and < '\u0590' => Alphabet.Armenian,
        >= '\u13A0' and < '\u1400' => Alphabet.Cherokee,
        _ => Alphabet.Other
    };
}
