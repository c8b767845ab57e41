using System.Globalization;
using System.Text.RegularExpressions;

namespace Vantrel.Core;

/// <summary>Display names of plates and modules.</summary>
public static partial class PieceNames
{
    /// <summary>The thickness that models append to the name of a plate. Display names do not contain it.</summary>
    [GeneratedRegex(@"_\d+$")]
    private static partial Regex ThicknessInName();

    /// <summary>The gap between two words of a name, with the number that tells similar parts apart. It means nothing to players.</summary>
    [GeneratedRegex(@"(?<=[a-z])\d*(?=[A-Z])")]
    private static partial Regex BetweenWords();

    /// <summary>
    /// Display name of a plate for the name of its object. Our own models use names such as "TurretFront",
    /// or "InterTurretFront" for spaced armour. Other models may use different words.
    /// </summary>
    internal static string OfPlate(string node)
    {
        string[] words = [.. BetweenWords().Split(node.Replace(" ", "")).Where(static word => word != "Inter")];
        var parts = new List<string>();
        for (int start = 0, end; start < words.Length; start = end)
        {
            // Combine as many words as possible for which there is a common text, such as "OilCooler".
            end = words.Length;
            while (end > start && !LocalizationManager.LanguageKey.ContainsKey(KeyOf(start, end)))
                end--;
            if (end == start)
                return node;
            parts.Add(LocalizationManager.Get(KeyOf(start, end)));
        }

        if (parts.Count == 0)
            return node;
        string name = LocalizationManager.List(parts);
        return char.ToUpper(name[0], CultureInfo.InvariantCulture) + name[1..];

        string KeyOf(int start, int end) => "plate_" + string.Concat(words[start..end]);
    }

    /// <summary>The display name of a plate or module.</summary>
    public static string Of(BaseArmorMono piece) =>
        piece is InternalModule ? piece.GetDisplayName() : OfPlate(ThicknessInName().Replace(piece.GetDisplayName(), ""));
}
