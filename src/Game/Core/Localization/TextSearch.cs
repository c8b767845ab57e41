namespace Vantrel.Core;

/// <summary>Search and sort order of texts for players: case and diacritics are ignored.</summary>
public static class TextSearch
{
    /// <summary>Sorts names with É and Ł beside E and L.</summary>
    public static IComparer<string> Order { get; } = Comparer<string>.Create(static (one, other) =>
        string.CompareOrdinal(Diacritics.Fold(one), Diacritics.Fold(other)) is var order and not 0 ? order : string.CompareOrdinal(one, other));

    /// <summary>Whether one of the texts contains the search text. An empty search matches everything.</summary>
    public static bool Finds(string? search, params ReadOnlySpan<string?> texts)
    {
        if (string.IsNullOrWhiteSpace(search))
            return true;

        string wanted = Diacritics.Fold(search.Trim());
        foreach (string? text in texts)
        {
            if (text is not null && Diacritics.Fold(text).Contains(wanted, StringComparison.Ordinal))
                return true;
        }

        return false;
    }
}
