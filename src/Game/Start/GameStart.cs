using System.Reflection;

namespace Vantrel.Core;

/// <summary>The steps that begin a run of the game, with or without a window.</summary>
public static class GameStart
{
    /// <summary>Key under which <see cref="KeyValueStore"/> has the last <see cref="WindowMode"/>.</summary>
    public const string WindowModeKey = "WINDOW_MODE";

    private const string FirstScene = "Boot", EditorScene = "Editor";

    /// <summary>Registers the classes that files may refer to by name. Done once and early, since it makes the runtime load every class.</summary>
    private static readonly Lazy<bool> Names = new(static () =>
    {
        foreach (Assembly assembly in Assemblies)
            TypeNames.AddAll(assembly, typeof(UIGameComponent), typeof(CanvasGameComponent), typeof(UdocUIViewResource), typeof(UIViewResource), typeof(DIYMapItemComponent));
        return true;
    });

    /// <summary>The game and, if there is one, its online layer.</summary>
    public static IEnumerable<Assembly> Assemblies =>
        new[] { typeof(GameStart).Assembly, IOnlineLayer.Registered?.GetType().Assembly }.OfType<Assembly>();

    /// <summary>Starts work that can run while the window opens. Call it as early as possible, once <see cref="GamePaths"/> is configured.</summary>
    public static void Begin()
    {
        StartupProfile.Begin();
        Work.Run(static () => Names.Value).Forget("Finding the names of classes");
    }

    /// <summary>Registers the game's types and settings with the engine, before the first scene.</summary>
    public static void Prepare()
    {
        GameLog.Init();
        _ = Names.Value;
        GameDataManager.isNonMultiPlayerLib = IOnlineLayer.Registered is null;
        SceneLayers.SetCollisions(Physics.Layers);
        CacheCodecBootstrap.Install();
    }

    /// <summary>Creates the first scene. Its root does the rest, over several frames.</summary>
    public static void Boot() => Boot(new Edition());

    /// <inheritdoc cref="Boot()"/>
    public static void Boot(Edition edition)
    {
        Prepare();
        SpriteAtlasBundleMounter.AttachLateBindHandler();
        SceneFolder scenes = SceneHost.Current.Scenes;
        SceneFile first = scenes.Read(edition.IsEditor ? EditorScene : FirstScene) ??
            throw new FileNotFoundException($"The game's data in {GamePaths.GameData} is incomplete: its first scene is missing. Please install the game again.");
        SceneObject root = first.Build(scenes);
        edition.ApplyTo(root.Get<GamePreLoadRoot>()!);
        Scene.Load(root, LoadMode.Single);
        DebugServer.RuntimeDebugServer.AutoStart();
    }
}
