namespace Vantrel.Engine;

/// <summary>Codes of the language and region of the player's system, as in ("pt", "BR"). Empty if unknown.</summary>
public readonly record struct PlayerLocale(string Language, string Region);
