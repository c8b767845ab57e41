namespace Vantrel.Core;

/// <summary>The tiers of vehicles in Roman numerals, as shown to players.</summary>
public enum ERomanNumber
{
    I = 1, II, III, IV, V, VI, VII, VIII, IX, X, XI, XII, XIII, XIV, XV, XVI, XVII, XVIII, XIX, XX
}

public static class RomanNumberUtil
{
    /// <summary>"IV" for 4. Numbers outside 1 to 20 stay as they are.</summary>
    public static string ToRomanDisplay(this int value) => ((ERomanNumber)value).ToString();
}
