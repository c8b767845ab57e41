namespace Vantrel.Server;

/// <summary>A valid upload that exceeds what the server takes, or what it takes from one player.</summary>
public class LimitException(string message) : BadDataException(message);
