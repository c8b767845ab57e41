using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Manages the document screens, with their shared focus, pointer and wheel.</summary>
public sealed class UDocUIManager : ScreenManagerBase<UDocUIManager, UDocUIEnum, UIGameComponent>
{
    /// <summary>Style class of all documents on phones and tablets.</summary>
    public const string MobilePlatformClass = "mobile-platform";

    private TextFieldBlurGuard? _blurGuard;

    /// <summary>Group of all screens that do not choose their own. It decides which other screens they cover.</summary>
    public static UiBand PanelSettings { get; set; } = UiBand.Screens;

    /// <summary>
    /// Markup that is available before packages are loaded, by asset key.
    /// Screens with such markup open at once, during the call that shows them.
    /// </summary>
    public Dictionary<string, UiMarkup> PreloadedAssets { get; } = [];

    /// <summary>True if a sheet is open: a panel that fills the picture.</summary>
    public bool IsSheetOpen => LoadedDocuments.Exists(static screen => HasSheet(screen.Root));

    /// <summary>True if a sheet covers this screen.</summary>
    public bool IsUnderSheet(UiCanvas screen) => LoadedDocuments.Exists(other => UiHost.Depth(other.Band, other.Order) > UiHost.Depth(screen.Band, screen.Order) && HasSheet(other.Root));

    private static UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    /// <summary>The text or number field that the player types into, or null. All screens share one focus.</summary>
    public static TextBox? FocusedTextField(Control? element) =>
        element is null ? null : (TopLevel.GetTopLevel(element)?.FocusManager?.GetFocusedElement() as Visual)?.FindAncestorOfType<TextBox>(includeSelf: true);

    /// <summary>
    /// Blocks presses on all screens until the end of the next frame, so that a click meant for one screen does not hit its successor.
    /// </summary>
    public static void DisableEventSystemOneFrame() => Ui.Input.BlockOneFrame();

    /// <inheritdoc cref="UiInput.IgnoreClicksUntilSeen"/>
    public static void ShowsNew(Control part) => Ui.Input.IgnoreClicksUntilSeen(part);

    /// <summary>Closes a screen, or cancels its loading. Some screens are only hidden.</summary>
    public override void RemoveUI(UDocUIEnum key)
    {
        if (Screens.TryGetValue(key, out UIGameComponent? open) && open.IsRecycle())
            open.Hide();
        else
            base.RemoveUI(key);
    }

    /// <summary>True if a screen uses the wheel at this position, in pixels from the lower left corner. Cameras must not zoom then.</summary>
    public bool IsWheelOverUI(Vector2 screenPoint) => Ui.Input.TakesWheel(screenPoint);

    /// <summary>True if a press at this position belongs to a screen.</summary>
    public bool IsPointerOverInputUI(Vector2 screenPoint) => Ui.Input.TakesPointer(screenPoint);

    /// <summary>True while the player types into any screen, so that keys must not trigger actions.</summary>
    public bool IsTextInputFocused() => Ui.Input.IsTyping;

    private static void WriteKeySigns() => KeyPrompts.Refresh(Ui.Documents);

    protected override void OnCreated()
    {
        base.OnCreated();
        InputActionManager input = InputActionManager.Instance;
        _blurGuard = new TextFieldBlurGuard(Ui, input.menuControl.UI.Click);
        Listen(input.IsGamePadInHand, static (_, _) => WriteKeySigns());
        Listen(input.IsTouchInForce, static (_, _) => WriteKeySigns());
        Listen(input.OnLayoutChanged, WriteKeySigns);
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, WriteKeySigns);
    }

    protected override void OnRemoved()
    {
        _blurGuard?.Dispose();
        base.OnRemoved();
    }

    protected override void Load(UDocUIEnum key, UIGameComponent screen, Action<UiCanvas?> arrived)
    {
        string path = screen.GetLoadPath();
        if (PreloadedAssets.TryGetValue(path, out UiMarkup? markup))
            arrived(Build(key, screen, markup));
        else
            SimpleResourceManager.Instance.LoadAsset<UiMarkup>(path, loaded => arrived(loaded is null ? null : Build(key, screen, loaded)));
    }

    protected override void OnLoadFailed(UIGameComponent screen)
    {
        GameLog.Error(LogModule.UI, $"Failed to load UDOC Asset at {screen.GetLoadPath()}");
        GameDialog.Tell(LocalizationManager.Get("ScreenLoadFailed"));
    }

    protected override void OnReopened(UIGameComponent open, Action<UIGameComponent>? callback)
    {
        callback?.Invoke(open);
        open.Show();
        DisableEventSystemOneFrame();
    }

    protected override void OnScreensChanged() => DisableEventSystemOneFrame();

    /// <summary>True if the element is a visible sheet, or a plain panel that contains one.</summary>
    private static bool HasSheet(Control part)
    {
        if (!part.IsVisible)
            return false;
        if (part.Classes.Contains("sheet"))
            return true;
        if (part is not SafeArea && part.GetType() != typeof(Panel))
            return false;

        foreach (Control child in ((Panel)part).Children)
        {
            if (HasSheet(child))
                return true;
        }

        return false;
    }

    private static UiCanvas Build(UDocUIEnum key, UIGameComponent screen, UiMarkup markup) => Scene.Create($"UI_{key}").Add<UiCanvas>(canvas =>
    {
        canvas.Markup = markup;
        canvas.Band = screen.GetPanelSettings() ?? PanelSettings;
        canvas.Order = screen.GetUIOrder();
        canvas.IsInSafeArea = screen.IsInSafeArea();
    });
}
