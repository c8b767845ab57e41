namespace Vantrel.Core;

/// <summary>The flag of a nation, with its historical versions.</summary>
public sealed class Flag
{
    public string guid = "";

    /// <summary>The flag's code in lower case, as in "de".</summary>
    public string flagName = "";
    public Texture? icon;
    public HistoricalFlag[] historicalFlags = [];

    /// <summary>The nation's flag of that year, or else its present one.</summary>
    public Texture? GetIconFromYear(int year) =>
        Array.Find(historicalFlags, flag => year >= flag.yearDuration.X && year <= flag.yearDuration.Y)?.icon ?? icon;
}

public sealed class HistoricalFlag
{
    /// <summary>The first and the last year in which the nation had this flag.</summary>
    public Vector2 yearDuration;
    public Texture? icon;
}
