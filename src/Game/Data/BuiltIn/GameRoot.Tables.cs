namespace Vantrel.Core;

// The built-in tables of the game. They are loaded before the managers that use them start.
public sealed partial class GameRoot
{
    public static GameCoreConfig GlobalCoreConfig { get; private set; } = new();
    public static GameVariantConfig GlobalVariantConfig { get; private set; } = new();

    /// <summary>
    /// Reads one table after the other. Each property keeps its earlier instance until its own read
    /// ends, so a reference taken before then still points to the old tables.
    /// </summary>
    public static async Task LoadTables()
    {
        GlobalCoreConfig = await Read<GameCoreConfig>("GameCoreConfig") ?? new GameCoreConfig();
        GlobalVariantConfig = await Read<GameVariantConfig>("GameVariantConfig") ?? new GameVariantConfig();
    }

    /// <summary>
    /// Returns null on bad data, a file error or denied access, and LoadTables then uses an empty
    /// config. Other exceptions leave LoadTables too, so a failure in the first read skips the
    /// second.
    /// </summary>
    private static async Task<T?> Read<T>(string name) where T : RecordAsset
    {
        try
        {
            var reader = new AssetReader { SkipsPixels = !SceneHost.Current.Service<RenderPipeline>().Device.NeedsPixels };
            Bundle bundle = await reader.ReadAsync(Path.Combine(GamePaths.GameData, "data", name));
            // Thrown into the catch below, so a wrong type is logged like an unreadable file.
            return bundle.Main<T>() ?? throw new BadDataException($"it holds no {typeof(T).Name}");
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"Failed to load game config {name}: {e.Message}");
            return null;
        }
    }
}
