namespace Vantrel.Engine;

/// <summary>
/// The language that the player's system speaks and the region it is set to, in two letters each as in ("pt", "BR").
/// What the system does not tell is empty.
/// </summary>
public readonly record struct PlayerLocale(string Language, string Region);
