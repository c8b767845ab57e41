namespace Vantrel.Protocol;

/// <summary>
/// Thrown for files, packets and other input that cannot be accepted. The message says what is wrong with the content; callers who know the
/// file or the sender add its name.
/// </summary>
public class BadDataException(string message, Exception? cause = null) : Exception(message, cause)
{
    /// <summary>Line of the mistake in a text; 0 if unknown.</summary>
    public int Line { get; init; }
}
