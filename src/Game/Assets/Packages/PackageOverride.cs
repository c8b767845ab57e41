namespace Vantrel.Core.AssetSystem;

/// <summary>Decides which of two packages wins if both have the same content.</summary>
public static class PackageOverride
{
    private static readonly string BuiltIn = InGameData(ResourceConsts.BUILT_IN_DIR), Indexed = InGameData(ResourceConsts.INDEXED_DIR);

    /// <summary>Folder of the packages that an author has just built and wants to try.</summary>
    private static readonly string FreshlyBuilt = GameEnvStartUp.FreshPackages + Path.DirectorySeparatorChar;

    /// <summary>Rank of a package by its folder. The one with the higher rank wins.</summary>
    /// <param name="path">The package's folder, or null.</param>
    public static int Rank(string? path)
    {
        if (string.IsNullOrEmpty(path))
            return 0;

        // The game's own packages win: a mod that happens to contain a "lit.mat" must not repaint every tank of the game.
        if (IsBuiltIn(path))
            return 3;
        if (path.StartsWith(FreshlyBuilt, StringComparison.Ordinal))
            return 2;
        return Has(path, "steamapps") ? 0 : 1;
    }

    /// <summary>Whether a package or file came with the game.</summary>
    internal static bool IsBuiltIn(string path) => path.StartsWith(BuiltIn, StringComparison.Ordinal) || path.StartsWith(Indexed, StringComparison.Ordinal);

    /// <summary>Whether the challenger replaces the incumbent. It does so only if it ranks higher.</summary>
    public static bool Prefer(string? challenger, string? incumbent) => Rank(challenger) > Rank(incumbent);

    /// <summary>Of two folders with the same package, the one with the higher rank wins, then the newer version.</summary>
    internal static bool Prefer(RawPackage challenger, RawPackage incumbent) =>
        (Rank(challenger.RootLocator), challenger.Metadata.modVersion).CompareTo((Rank(incumbent.RootLocator), incumbent.Metadata.modVersion)) > 0;

    private static string InGameData(string folder) => Path.Combine(GamePaths.GameData, folder) + Path.DirectorySeparatorChar;

    private static bool Has(string path, string token) => path.Contains(token, StringComparison.OrdinalIgnoreCase);
}
