namespace Vantrel.Core;

/// <summary>Opens, shows, hides and closes screens by their keys. Each screen exists at most once.</summary>
public abstract class ScreenManagerBase<TManager, TKey, TScreen> : IManager<TManager>
    where TManager : ScreenManagerBase<TManager, TKey, TScreen>
    where TKey : struct, Enum
    where TScreen : GameComponent, IScreen
{
    private readonly Dictionary<TKey, TScreen> _loading = [];

    /// <summary>The controller type of each screen. A key without one cannot be opened.</summary>
    public Dictionary<TKey, Type> TypeMapping { get; set; } = [];

    /// <summary>The canvases of all open screens, hidden ones too, in the order in which they were built.</summary>
    public List<UiCanvas> LoadedDocuments { get; } = [];

    protected Dictionary<TKey, TScreen> Screens { get; } = [];

    /// <summary>Opens a screen, or shows it again.</summary>
    /// <param name="key">The screen. It needs a controller in <see cref="TypeMapping"/>.</param>
    /// <param name="callback">Gets the controller before a new screen is shown. Ignored if the screen is already loading.</param>
    public void ShowGameComponentUI(TKey key, Action<TScreen>? callback = null)
    {
        if (Screens.TryGetValue(key, out TScreen? open))
        {
            OnReopened(open, callback);
            return;
        }

        if (_loading.ContainsKey(key))
            return;

        if (!TypeMapping.TryGetValue(key, out Type? type))
        {
            GameLog.Error(LogModule.UI, $"No Controller Type registered for {key}");
            return;
        }

        var screen = (TScreen)Activator.CreateInstance(type)!;
        _loading.Add(key, screen);
        Load(key, screen, canvas => FinishLoading(key, screen, canvas, callback));
    }

    /// <inheritdoc cref="ShowGameComponentUI(TKey, Action{TScreen}?)"/>
    public void ShowGameComponentUI<T>(TKey key, Action<T>? callback) where T : TScreen =>
        ShowGameComponentUI(key, callback is null ? null : screen => callback((T)screen));

    public bool IsUIShown(TKey key) => Screens.TryGetValue(key, out TScreen? open) && open.IsShown;

    public void HideUI(TKey key)
    {
        if (IsUIShown(key))
            Screens[key].Hide();
    }

    /// <summary>Closes a screen, or cancels its loading.</summary>
    public virtual void RemoveUI(TKey key)
    {
        if (!Screens.Remove(key, out TScreen? open))
        {
            _loading.Remove(key);
            return;
        }

        SceneObject root = open.sceneObject!;
        LoadedDocuments.Remove(open.Canvas);
        GameWorldRunner.World!.DestroyEntity(open.Entity);
        root.Destroy();
        OnScreensChanged();
    }

    /// <summary>Creates the canvas of a screen, and passes it to the callback, at once or later; null if that fails.</summary>
    protected abstract void Load(TKey key, TScreen screen, Action<UiCanvas?> arrived);

    /// <summary>Called when a requested screen could not be loaded.</summary>
    protected virtual void OnLoadFailed(TScreen screen) { }

    /// <summary>Called when an open screen is requested again.</summary>
    protected abstract void OnReopened(TScreen open, Action<TScreen>? callback);

    /// <summary>Called when a screen was added or removed.</summary>
    protected virtual void OnScreensChanged() { }

    protected override void OnRemoved()
    {
        // The entity world destroys the screens. Clear the list first, so that no caller gets a destroyed controller.
        Screens.Clear();
        base.OnRemoved();
    }

    private void FinishLoading(TKey key, TScreen screen, UiCanvas? canvas, Action<TScreen>? callback)
    {
        // The screen may have been closed while it was loading, and even opened again with a new controller.
        bool isWanted = _loading.GetValueOrDefault(key) == screen;
        if (isWanted)
            _loading.Remove(key);

        // If the markup is invalid, there can be a canvas without a root.
        if (!isWanted || canvas?.Root is null)
        {
            canvas?.Object.Destroy();
            if (isWanted)
                OnLoadFailed(screen);
            return;
        }

        canvas.Object.KeepAcrossScenes();
        LoadedDocuments.Add(canvas);
        screen.Bind(canvas);
        GameEntity entity = GameWorldRunner.World!.CreateEntity(canvas.Transform);
        entity.Add(screen);
        entity.Activate();

        Screens.Add(key, screen);
        callback?.Invoke(screen);
        screen.Show();
        OnScreensChanged();
    }
}
