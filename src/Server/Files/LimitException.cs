namespace Vantrel.Server;

/// <summary>Thrown for a valid request that exceeds one of the server's limits.</summary>
public class LimitException(string message) : BadDataException(message);
