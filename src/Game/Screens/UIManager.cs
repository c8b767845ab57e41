namespace Vantrel.Core;

/// <summary>Opens and closes the canvas screens by their keys, one of each. They stay when the scene changes.</summary>
public sealed class UIManager : IManager<UIManager>
{
    private readonly Dictionary<UIEnum, CanvasGameComponent> _screens = [];
    private readonly Dictionary<UIEnum, CanvasGameComponent> _loading = [];

    /// <summary>Which controller runs which screen.</summary>
    public Dictionary<UIEnum, Type> TypeMapping { get; set; } = [];

    public void ShowUI(UIEnum key) => ShowGameComponentUI(key);

    /// <summary>Opens a screen, or shows it again.</summary>
    /// <param name="key">The screen. It needs a controller in <see cref="TypeMapping"/>.</param>
    /// <param name="callback">Gets the controller: before a new screen is shown, and after an open one is.</param>
    public void ShowGameComponentUI(UIEnum key, Action<CanvasGameComponent>? callback = null)
    {
        if (_screens.TryGetValue(key, out CanvasGameComponent? open))
        {
            open.Show();
            callback?.Invoke(open);
            return;
        }

        if (_loading.ContainsKey(key))
            return;

        if (!TypeMapping.TryGetValue(key, out Type? type))
        {
            GameLog.Error(LogModule.UI, $"No Controller Type registered for {key}");
            return;
        }

        var controller = (CanvasGameComponent)RecycleClassManager.Get(type);
        _loading.Add(key, controller);
        SimpleResourceManager.Instance.Instantiate(controller.GetLoadPath(), instance => FinishLoading(key, controller, instance, callback));
    }

    /// <inheritdoc cref="ShowGameComponentUI(UIEnum, Action{CanvasGameComponent}?)"/>
    public void ShowGameComponentUI<T>(UIEnum key, Action<T>? callback) where T : CanvasGameComponent =>
        ShowGameComponentUI(key, callback is null ? null : controller => callback((T)controller));

    public void HideUI(UIEnum key)
    {
        if (_screens.TryGetValue(key, out CanvasGameComponent? open) && open.IsShown)
            open.Hide();
    }

    /// <summary>Closes a screen, or gives up opening it.</summary>
    public void RemoveUI(UIEnum key)
    {
        if (!_screens.Remove(key, out CanvasGameComponent? open))
        {
            _loading.Remove(key);
            return;
        }

        SceneObject root = open.sceneObject!;
        GameWorldRunner.World!.DestroyEntity(open.Entity);
        root.Destroy();
    }

    /// <summary>Adds the canvas of each open screen, shown or hidden.</summary>
    public void CollectCanvases(List<UiCanvas> canvases) => canvases.AddRange(_screens.Values.Select(static screen => screen.Canvas));

    /// <summary>Closes all that belongs to a battle or another place, when its assets are unloaded.</summary>
    public void RemoveAllNonPersistentUIs()
    {
        foreach (UIEnum key in _screens.Where(static screen => !screen.Value.IsPersistent()).Select(static screen => screen.Key).ToArray())
            RemoveUI(key);
    }

    protected override void OnRemoved()
    {
        // The entity world ends the screens. Whoever closes one meanwhile must not get a controller that is back in its pool.
        _screens.Clear();
        base.OnRemoved();
    }

    private void FinishLoading(UIEnum key, CanvasGameComponent controller, SceneObject? root, Action<CanvasGameComponent>? callback)
    {
        // The screen may have been closed meanwhile, and even opened anew: every open has a controller of its own.
        bool isWanted = _loading.GetValueOrDefault(key) == controller;
        if (isWanted)
            _loading.Remove(key);
        if (!isWanted || root is null)
        {
            root?.Destroy();
            RecycleClassManager.Return(controller);
            return;
        }

        root.KeepAcrossScenes();
        controller.Canvas = root.Get<UiCanvas>()!;
        controller.Canvas.Band = controller.GetPanelSettings();
        controller.Canvas.Order = controller.GetUIOrder();
        var view = (UIViewResource)Activator.CreateInstance(controller.GetViewType())!;
        view.mainCanvas = controller.Canvas;
        view.BindView(controller.Canvas.Root);
        controller.ViewResource = view;

        GameEntity entity = GameWorldRunner.World!.CreateEntity(root.Transform);
        entity.Add(controller);
        entity.Activate();

        _screens.Add(key, controller);
        callback?.Invoke(controller);
        controller.Show();
    }
}
