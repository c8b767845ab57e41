namespace Vantrel.Protocol;

/// <summary>What happens on the line goes to the standard output, where whoever looks for a network fault finds it, not into the game's log.</summary>
internal static class LinkLog
{
    public static void Info(string text) => Console.WriteLine(text);

    public static void Warning(string text) => Console.WriteLine($"[Warning] {text}");

    public static void Error(string text) => Console.WriteLine($"[Error] {text}");
}
