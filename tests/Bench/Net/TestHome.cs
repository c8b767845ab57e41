using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>Where the players that a bench starts live. It goes with the bench's own folder.</summary>
internal static class TestHome
{
    public static string Folder => GamePaths.User;

    public static string NewFolder() => Directory.CreateDirectory(Path.Combine(Folder, "players", Guid.NewGuid().ToString("n"))).FullName;
}
