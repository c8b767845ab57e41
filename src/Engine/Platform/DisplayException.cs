namespace Vantrel.Engine;

/// <summary>Thrown if the display cannot be opened. The message is for the player, and says why.</summary>
public sealed class DisplayException(string message) : Exception(message);
