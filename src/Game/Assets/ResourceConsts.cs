namespace Vantrel.Core.AssetSystem;

/// <summary>The folders that packages lie in.</summary>
public static class ResourceConsts
{
    /// <summary>In the game's data: a folder for each package that comes with the game.</summary>
    public const string BUILT_IN_DIR = "BuiltInRes";

    /// <summary>Packages and loose files of the player. The folder exists.</summary>
    public static DirectoryInfo GetModDir() => new(GamePaths.Mods);
}
