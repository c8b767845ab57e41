namespace Vantrel.Engine;

/// <summary>No window, and why. The message is for the player.</summary>
public sealed class DisplayException(string message) : Exception(message);
