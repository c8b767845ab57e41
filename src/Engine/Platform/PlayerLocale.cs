namespace Vantrel.Engine;

/// <summary>Language and region of the player's system, with two letters each as in ("pt", "BR"). Empty if unknown.</summary>
public readonly record struct PlayerLocale(string Language, string Region);
