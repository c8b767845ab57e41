using System.Globalization;
using System.Text.RegularExpressions;

namespace Vantrel.Core;

/// <summary>What players call the plates and modules of a model.</summary>
public static partial class PieceNames
{
    /// <summary>Models write the thickness behind the name of a plate. Whoever names it tells that in another way.</summary>
    [GeneratedRegex(@"_\d+$")]
    private static partial Regex ThicknessInName();

    /// <summary>Parts that there are several of have a number, which says nothing to players.</summary>
    [GeneratedRegex(@"(?<=[a-z])\d*(?=[A-Z])")]
    private static partial Regex BetweenWords();

    /// <summary>Our own models call a plate "TurretFront", or "InterTurretFront" if there is room behind it. Others may have names without such words.</summary>
    internal static string OfPlate(string node)
    {
        string[] words = [.. BetweenWords().Split(node.Replace(" ", "")).Where(static word => word != "Inter")];
        var parts = new List<string>();
        for (int start = 0, end; start < words.Length; start = end)
        {
            // An "OilCooler" has a text of its own, and so has no "Oil".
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

    /// <summary>What players call a plate or a module.</summary>
    public static string Of(BaseArmorMono piece) =>
        piece is InternalModule ? piece.GetDisplayName() : OfPlate(ThicknessInName().Replace(piece.GetDisplayName(), ""));
}
