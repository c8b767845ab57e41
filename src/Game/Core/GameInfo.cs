using System.Reflection;

namespace Vantrel.Core;

public static class GameInfo
{
    public const string Title = "Tarnhold";

    private const int BuildLetters = 8;

    /// <summary>The version, followed by the commit if the build knows it.</summary>
    public static string Version { get; } = typeof(GameInfo).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()!.InformationalVersion;

    /// <summary>A few characters that identify the build: from the commit, or else from the assembly.</summary>
    public static string Build { get; } =
        (Version.Split('+') is [_, var commit] ? commit : typeof(GameInfo).Module.ModuleVersionId.ToString("n"))[..BuildLetters];
}
