namespace Vantrel.Protocol;

/// <summary>Logs connections to the standard output, and not to the game's log.</summary>
internal static class LinkLog
{
    public static void Info(string text) => Console.WriteLine(text);

    public static void Warning(string text) => Console.WriteLine($"[Warning] {text}");

    public static void Error(string text) => Console.WriteLine($"[Error] {text}");
}
