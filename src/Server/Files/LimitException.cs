namespace Vantrel.Server;

/// <summary>Thrown for a valid request that exceeds what the server takes, or what it takes from one player.</summary>
public class LimitException(string message) : BadDataException(message);
