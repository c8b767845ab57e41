namespace Vantrel.Protocol;

/// <summary>
/// What every reader of files and packets throws for content it cannot take, and the only thing it throws for that.
/// The message says what is wrong with the content; who knows the file or the sender adds its name.
/// </summary>
public class BadDataException(string message, Exception? cause = null) : Exception(message, cause);
