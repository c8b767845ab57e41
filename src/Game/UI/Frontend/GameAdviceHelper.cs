namespace Vantrel.Core;

/// <summary>The tips that players read while they wait.</summary>
public static class GameAdviceHelper
{
    /// <summary>Texts "GameAdvice_1" and so on.</summary>
    public const int AdviceCount = 16;

    /// <summary>How to free the cursor, which depends on what the player holds.</summary>
    private const int CursorAdvice = 14;

    // Not the game's own numbers: who waits longer must not get other battles.
    private static readonly Rand Random = new((ulong)Environment.TickCount64);

    /// <summary>A tip other than the last one.</summary>
    /// <param name="lastIndex">Which was the last one, -1 for none. Becomes that of the new one.</param>
    public static string GetRandomAdvice(ref int lastIndex)
    {
        int index;
        do
            index = Random.Range(1, AdviceCount + 1);
        while (index == lastIndex);

        lastIndex = index;
        string text = $"GameAdvice_{index}";
        return index == CursorAdvice ? KeyHint.ForPointer(text) : LocalizationManager.Get(text);
    }
}
