namespace Vantrel.Engine;

/// <summary>Where files live. Nobody else asks the environment.</summary>
public static class GamePaths
{
    /// <summary>What comes with the game, read-only: <c>data/</c> and <c>BuiltInRes/</c>.</summary>
    public static string GameData { get; private set; } =
        AppContext.GetData("Tarnhold.GameData") as string ?? AppContext.BaseDirectory;
}
