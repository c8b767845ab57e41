namespace Vantrel.Engine;

/// <summary>Where texts in the player's language come from.</summary>
public interface ITextSource
{
    /// <summary>Raised after the texts of a language have been loaded.</summary>
    event Action? Loaded;

    string Get(string key);
}
