namespace Vantrel.Server;

/// <summary>There is nothing wrong with what was sent, but it is more than the server takes, or than it takes from one player.</summary>
public class LimitException(string message) : BadDataException(message);
