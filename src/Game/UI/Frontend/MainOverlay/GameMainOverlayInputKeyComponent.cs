/*
 * Rebuilds the bar from the current key bindings whenever a key is added or removed or the texts
 * are bound, and passes presses of a button on to its key's callbacks. Update decides which
 * buttons show, and from them whether the bar does. OnActivate must run before AddListeners and
 * the first Refresh, which need the drag helper and the template it creates.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>
/// Bar with a button for each key that mods listen to. It can be dragged, and its position is saved. As it lies above almost everything, it
/// is hidden under many other screens, where the keys themselves still work.
/// </summary>
public sealed class GameMainOverlayInputKeyComponent : GameMainOverlayComponent, IUpdatable
{
    /// <summary>Screens that fill the picture, but are not detected by <see cref="UDocUIManager.IsSheetOpen"/>.</summary>
    private static readonly UDocUIEnum[] FullScreens =
    [
        UDocUIEnum.HISTORICAL_GAME_MODE, UDocUIEnum.VEHICLE_PICK_PANEL, UDocUIEnum.DEATH_REPLAY_PANEL, UDocUIEnum.MAP_WORKSHOP_UI,
        UDocUIEnum.LOGIN_PANEL
    ];

    private const string SaveGroup = "InputKeyBar";
    private const double EdgeMargin = 8;

    /// <summary>
    /// Records which children of the container were made here and for which key. Refresh relies on
    /// it to remove exactly these.
    /// </summary>
    private readonly List<(Control Button, InputAPICache Key)> _buttons = [];
    private TemplateSlot _itemTemplate = null!;
    private FloatingPanelDragHelper _drag = null!;

    public override void OnActivate()
    {
        _itemTemplate = RootUI.GetTemplate("tpl-input-key-item")!;
        _drag = new FloatingPanelDragHelper(SaveGroup, view.InputKeyBar, view.InputKeyBar, (Control)view.InputKeyBar.Parent!, EdgeMargin);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => InputAPI.RegisterAddKeyInput(OnKeyAdded), () => InputAPI.UnregisterAddKeyInput(OnKeyAdded));
        Listen(() => InputAPI.RegisterRemoveKeyInput(OnKeyRemoved), () => InputAPI.UnregisterRemoveKeyInput(OnKeyRemoved));
        Listen(_drag.Register, _drag.Unregister);
    }

    /// <summary>
    /// Labels are translated only when a button is made, so new texts need new buttons.
    /// </summary>
    public override void BindL10n() => Refresh();

    public void Update(float dt)
    {
        foreach ((Control button, InputAPICache key) in _buttons)
            button.IsVisible = !key.IsSuspended;
        // Reads the visibility set in the loop above, so the order matters. With no keys, or with
        // all of them suspended, Exists returns false and the bar disappears.
        view.InputKeyBar.IsVisible = _buttons.Exists(static one => one.Button.IsVisible) && !IsCovering();
    }

    private void OnKeyAdded(string actionName, string keyCode) => Refresh();
    private void OnKeyRemoved(string actionName) => Refresh();

    private void Refresh()
    {
        foreach ((Control button, _) in _buttons)
            view.InputKeyContainer.Children.Remove(button);
        _buttons.Clear();

        foreach ((string actionName, InputAPICache key) in InputAPI.GetBindings())
        {
            Control button = _itemTemplate.CloneInto(view.InputKeyContainer);
            button.Part<TextBlock>("gmo-key-label").Text = LocalizationManager.Get(actionName);
            Hook(button, key);
            _buttons.Add((button, key));
        }
    }

    /// <summary>
    /// The workshop counts as covering except during a test drive, and a finished battle only while
    /// the game mode panel is shown.
    /// </summary>
    private static bool IsCovering() =>
        GameModeMenuXmlComponent.IsMenuOpen || GarageManager.HasScreenOpen || GarageManager.IsFilming || ArmorInspectService.IsActive.Get() || Array.Exists(FullScreens, UDocUIManager.Instance.IsUIShown) || UDocUIManager.Instance.IsSheetOpen
        || GameModeManager.Instance.GetGameMode() is VehicleDIYGameMode workshop && !workshop.CurTestDrive.Get()
        || GameModeManager.Instance.IsBattleResulted && UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_MODE_PANEL)
        || UIManager.Instance.IsUIShown(UIEnum.BATTLE_REWARD_UI);

    /// <summary>Forwards the button's press and release to the key's callbacks.</summary>
    private static void Hook(Control button, InputAPICache key)
    {
        // Shared by the handlers of this one button. A single press can end in both a release and
        // a loss of capture, and the flag lets only the first of them cancel the key.
        bool isDown = false;
        // Tunnelling handlers run before the button's own handling, which marks the press as
        // handled and would hide it from bubbling handlers.
        button.AddHandler(InputElement.PointerPressedEvent, (_, _) =>
        {
            isDown = true;
            key.KeyPerformed?.Invoke(default);
        }, RoutingStrategies.Tunnel);
        button.AddHandler(InputElement.PointerReleasedEvent, (_, _) => Release(), RoutingStrategies.Tunnel);
        button.PointerCaptureLost += (_, _) => Release();

        void Release()
        {
            if (!isDown)
                return;
            // Reset before the callback, so that a loss of capture caused by the callback does not
            // cancel the key again.
            isDown = false;
            key.KeyCanceled?.Invoke(default);
        }
    }
}
