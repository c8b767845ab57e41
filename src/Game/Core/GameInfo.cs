using System.Reflection;

namespace Vantrel.Core;

public static class GameInfo
{
    public const string Title = "Tarnhold";

    private const int BuildLetters = 8;

    /// <summary>Version and commit. Sources that lay in no repository have no commit.</summary>
    public static string Version { get; } = typeof(GameInfo).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;

    /// <summary>A few letters that differ from one build to the next: those of the commit, or else of the file.</summary>
    public static string Build { get; } =
        (Version.Split('+') is [_, var commit] ? commit : typeof(GameInfo).Module.ModuleVersionId.ToString("n"))[..BuildLetters];
}
