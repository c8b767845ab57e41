using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>The bench's home folder, which also holds those of the players that it starts.</summary>
internal static class TestHome
{
    public static string Folder => GamePaths.User;

    public static string NewFolder() => Directory.CreateDirectory(Path.Combine(Folder, "players", Guid.NewGuid().ToString("n"))).FullName;
}
