namespace Vantrel.Engine;

/// <summary>Source of texts in the player's language.</summary>
public interface ITextSource
{
    /// <summary>Raised after the texts have been replaced.</summary>
    event Action? Loaded;

    string Get(string key);
}
