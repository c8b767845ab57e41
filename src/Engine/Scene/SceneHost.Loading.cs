namespace Vantrel.Engine;

/// <summary>What happens to the scene that is there when another one is loaded.</summary>
public enum LoadMode
{
    /// <summary>Only objects kept across scenes stay.</summary>
    Single,
    /// <summary>The new scene joins the old one.</summary>
    Additive
}

public sealed partial class SceneHost
{
    /// <summary>Raised with the name of a new scene when it is complete and its first hooks have run.</summary>
    public event Action<string>? SceneLoaded;

    /// <summary>Folder in which scenes are found by name. By default the game's own, without assets.</summary>
    public SceneFolder Scenes { get; set; } = new(Path.Combine(GamePaths.GameData, "data"));

    /// <summary>Loads a scene by name. If it cannot be read, the old one stays.</summary>
    /// <param name="progress">Called once a frame with the progress, from 0 to less than 1.</param>
    public async Task Load(string name, LoadMode mode, Action<float>? progress = null)
    {
        SceneFolder folder = Scenes;
        Task<SceneFile?> reading = Work.Run(() => folder.Read(name), $"reading scene {name}");
        while (!reading.IsCompleted)
        {
            progress?.Invoke(0);
            await Frame.Next();
        }

        if (await reading is not { } file)
        {
            EngineLog.Error($"There is no scene '{name}'.");
            return;
        }

        // Building holds up the frame, so a loading screen gets a frame before that, to show the progress.
        progress?.Invoke(0.5f);
        await Frame.Next();
        Show(file.Build(folder), name, mode);
    }

    /// <summary>Makes a template the scene, or a part of it. The template itself is used, not a copy.</summary>
    public void Load(SceneObject scene, LoadMode mode)
    {
        scene.ThrowIfClosed();
        if (scene.InScene)
            throw new ArgumentException($"'{scene.Name}' is in the scene already.");
        Show(scene, scene.Name, mode);
    }

    private void Show(SceneObject scene, string name, LoadMode mode)
    {
        if (mode == LoadMode.Single)
            RemoveScene();
        Enter(scene);
        foreach (Action<string> listener in Delegate.EnumerateInvocationList(SceneLoaded))
            Guard($"A listener to the loading of '{name}'", () => listener(name));
    }
}
