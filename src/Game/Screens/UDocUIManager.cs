using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Opens, shows, hides and closes the document screens by their keys, one of each.</summary>
public sealed class UDocUIManager : IManager<UDocUIManager>
{
    /// <summary>The roots of all documents have it on a phone or a tablet.</summary>
    public const string MobilePlatformClass = "mobile-platform";

    private readonly Dictionary<UDocUIEnum, UIGameComponent> _screens = [];
    private readonly Dictionary<UDocUIEnum, LoadingRequest> _loading = [];
    private TextFieldBlurGuard? _blurGuard;

    /// <summary>The band of screens that name none themselves.</summary>
    public static UiBand PanelSettings { get; set; } = UiBand.Screens;

    /// <summary>Which controller runs which screen. Only grows: a key without one cannot be opened.</summary>
    public Dictionary<UDocUIEnum, Type> TypeMapping { get; } = [];

    /// <summary>Markup that is there before the packages are, by asset key. Its screens open within the call.</summary>
    public Dictionary<string, UiMarkup> PreloadedAssets { get; } = [];

    /// <summary>The documents of all open screens, hidden ones too, in the order in which they were built.</summary>
    public List<UiCanvas> LoadedDocuments { get; } = [];

    private static UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    /// <summary>The text or number field that the player types into, or null. All screens share one focus.</summary>
    public static TextBox? FocusedTextField(Control? element) =>
        element is null ? null : (TopLevel.GetTopLevel(element)?.FocusManager?.GetFocusedElement() as Visual)?.FindAncestorOfType<TextBox>(includeSelf: true);

    /// <summary>
    /// Keeps presses from all screens until the next frame is over: a click that was meant for one screen must not hit the
    /// one that has taken its place.
    /// </summary>
    public static void DisableEventSystemOneFrame() => Ui.Input.BlockOneFrame();

    /// <summary>Opens a screen, or shows it again.</summary>
    /// <param name="key">The screen. It needs a controller in <see cref="TypeMapping"/>.</param>
    /// <param name="callback">Gets the controller before the screen is shown. Dropped if the screen is being loaded already.</param>
    public void ShowGameComponentUI(UDocUIEnum key, Action<UIGameComponent>? callback = null)
    {
        if (_screens.TryGetValue(key, out UIGameComponent? open))
        {
            callback?.Invoke(open);
            open.Show();
            DisableEventSystemOneFrame();
            return;
        }

        if (_loading.ContainsKey(key))
            return;

        if (!TypeMapping.TryGetValue(key, out Type? type))
        {
            GameLog.Error(LogModule.UI, $"No Controller Type registered for {key}");
            return;
        }

        var controller = (UIGameComponent)RecycleClassManager.Get(type);
        string path = controller.GetLoadPath();
        if (PreloadedAssets.TryGetValue(path, out UiMarkup? markup))
        {
            Build(key, controller, markup, callback);
            return;
        }

        var request = new LoadingRequest(controller);
        _loading.Add(key, request);
        SimpleResourceManager.Instance.LoadAsset<UiMarkup>(path, loaded => FinishLoading(key, request, path, loaded, callback));
    }

    /// <inheritdoc cref="ShowGameComponentUI(UDocUIEnum, Action{UIGameComponent}?)"/>
    public void ShowGameComponentUI<T>(UDocUIEnum key, Action<T>? callback) where T : UIGameComponent =>
        ShowGameComponentUI(key, callback is null ? null : controller => callback((T)controller));

    /// <summary>Closes a screen, or gives up opening it.</summary>
    public void RemoveUI(UDocUIEnum key)
    {
        if (_screens.TryGetValue(key, out UIGameComponent? open))
        {
            if (open.IsRecycle())
                open.Hide();
            else
                Destroy(key, open);
        }
        else if (_loading.Remove(key, out LoadingRequest? request))
        {
            request.ReleaseController();
        }
    }

    public bool IsUIShown(UDocUIEnum key) => _screens.TryGetValue(key, out UIGameComponent? open) && open.IsShown;

    /// <summary>True if the wheel at this place, in pixels from the lower left, belongs to a screen. Cameras do not zoom then.</summary>
    public bool IsWheelOverUI(Vector2 screenPoint) => Ui.Input.TakesWheel(screenPoint);

    /// <summary>True if there is something at this place that a press would use. Cameras do not pan then.</summary>
    public bool IsPointerOverInputUI(Vector2 screenPoint) => Ui.Input.TakesPointer(screenPoint);

    /// <summary>True while the player types into any screen: keys are letters then and no commands.</summary>
    public bool IsTextInputFocused() => Ui.Input.IsTyping;

    protected override void OnCreated()
    {
        base.OnCreated();
        _blurGuard = new TextFieldBlurGuard(Ui, InputActionManager.Instance.menuControl.UI.Click);
    }

    protected override void OnRemoved()
    {
        // The entity world ends the screens. Whoever closes one meanwhile must not get a controller that is back in its pool.
        _screens.Clear();
        _blurGuard?.Dispose();
        base.OnRemoved();
    }

    private void FinishLoading(UDocUIEnum key, LoadingRequest request, string path, UiMarkup? markup, Action<UIGameComponent>? callback)
    {
        // The screen may have been closed meanwhile, and even opened anew.
        if (_loading.GetValueOrDefault(key) != request)
        {
            request.ReleaseController();
            return;
        }

        _loading.Remove(key);
        if (markup is null)
        {
            GameLog.Error(LogModule.UI, $"Failed to load UDOC Asset at {path}");
            GameDialog.ShowConfirm(LocalizationManager.Get("ScreenLoadFailed"), null, hasCancel: false);
            request.ReleaseController();
            return;
        }

        Build(key, request.Controller!, markup, callback);
    }

    private void Build(UDocUIEnum key, UIGameComponent controller, UiMarkup markup, Action<UIGameComponent>? callback)
    {
        SceneObject root = Scene.Create($"UI_{key}");
        root.KeepAcrossScenes();
        UiCanvas document = root.Add<UiCanvas>(canvas =>
        {
            canvas.Markup = markup;
            canvas.Band = BandOf(key, controller);
            canvas.Order = controller.GetUIOrder();
            canvas.IsInSafeArea = controller.IsInSafeArea();
        });
        document.Root.Classes.Set(MobilePlatformClass, GameDataManager.isMobile);
        document.Root.Classes.Add("g-document");
        LoadedDocuments.Add(document);

        var view = (UdocUIViewResource)Activator.CreateInstance(controller.GetViewType())!;
        view.BindView(document.Root);
        controller.UIDocument = document;
        controller.ViewResource = view;

        GameEntity entity = GameWorldRunner.World!.CreateEntity(root.Transform);
        entity.Add(controller);
        entity.Activate();

        _screens.Add(key, controller);
        callback?.Invoke(controller);
        controller.Show();
        DisableEventSystemOneFrame();
    }

    private void Destroy(UDocUIEnum key, UIGameComponent screen)
    {
        SceneObject root = screen.sceneObject!;
        LoadedDocuments.Remove(screen.UIDocument);
        GameWorldRunner.World!.DestroyEntity(screen.Entity);
        _screens.Remove(key);
        root.Destroy();
        DisableEventSystemOneFrame();
    }

    /// <summary>These two lie above everything, dialogs too, whatever they say themselves.</summary>
    private static UiBand BandOf(UDocUIEnum key, UIGameComponent controller) =>
        key is UDocUIEnum.LOADING_PANEL or UDocUIEnum.GAME_LOG_OVERLAY ? UiBand.Top : controller.GetPanelSettings() ?? PanelSettings;

    /// <summary>An open that waits for its markup.</summary>
    private sealed class LoadingRequest(UIGameComponent controller)
    {
        public UIGameComponent? Controller { get; private set; } = controller;

        public void ReleaseController()
        {
            RecycleClassManager.Return(Controller);
            Controller = null;
        }
    }
}
