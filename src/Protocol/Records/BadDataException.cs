namespace Vantrel.Protocol;

/// <summary>
/// What every reader of files and packets throws for content it cannot take, and the only thing it throws for that.
/// The message says what is wrong with the content; who knows the file or the sender adds its name.
/// </summary>
public class BadDataException(string message, Exception? cause = null) : Exception(message, cause)
{
    /// <summary>Of a text, where the mistake is. 0 if nobody knows.</summary>
    public int Line { get; init; }
}
