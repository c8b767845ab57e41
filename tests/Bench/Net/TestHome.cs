using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>Home folder of the players that a bench starts. It is deleted with the bench's own folder.</summary>
internal static class TestHome
{
    public static string Folder => GamePaths.User;

    public static string NewFolder() => Directory.CreateDirectory(Path.Combine(Folder, "players", Guid.NewGuid().ToString("n"))).FullName;
}
