namespace Vantrel.Core;

/// <summary>Random tips for loading screens.</summary>
public static class GameAdviceHelper
{
    /// <summary>Number of tips, with the text keys "GameAdvice_1" and so on.</summary>
    public const int AdviceCount = 16;

    /// <summary>Tip about freeing the pointer, which depends on the input device.</summary>
    private const int CursorAdvice = 14;

    // A separate generator: a longer wait must not change the random numbers of the battles.
    private static readonly Rand Random = new((ulong)Environment.TickCount64);

    /// <summary>Returns a random tip other than the last one.</summary>
    /// <param name="lastIndex">Index of the last tip, or -1; set to the index of the new tip.</param>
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
