namespace Vantrel.Core;

/// <summary>
/// Owns the game and menu actions. Users of the game actions enable and disable them; menu actions are always enabled. It also detects
/// the player's device, and asks whether to quit if nothing handles the back key.
/// </summary>
public sealed class InputActionManager : IManager<InputActionManager>
{
    /// <summary>Style class of all screens in touch mode. Their styles then use larger controls.</summary>
    public const string TouchLayoutClass = "g-touch";

    /// <summary>In seconds. Steam may send Escape together with a gamepad's Start. Within this time, both count as one press.</summary>
    private const double DebounceTime = 0.1;

    private readonly List<object> _usageList = [], _disableList = [];
    private readonly PropValue<bool> _isInUse = new(false), _isInDisable = new(false);
    private InputDevices _devices = null!;
    private (bool IsGamepad, double Time) _lastMenuPress;

    public GameControl gameControl { get; private set; } = null!;
    public MenuControl menuControl { get; private set; } = null!;

    /// <summary>The result of <see cref="IsTouchScreen"/>, updated in each frame. Raises an event when it changes.</summary>
    public PropValue<bool> IsTouchInForce { get; } = new();

    /// <summary>The result of <see cref="IsGamePadConnected"/>, updated in each frame. Some displays show more buttons for gamepads.</summary>
    public PropValue<bool> IsGamePadInForce { get; } = new();

    /// <summary>True if the player has chosen the gamepad, or used it last without another choice. Screens then show its buttons.</summary>
    public PropValue<bool> IsGamePadInHand { get; } = new();

    /// <summary>Raised when the keyboard layout has changed.</summary>
    public StableEvent OnLayoutChanged { get; } = new();

    private static InputDeviceType ChosenDevice => CommonDataManager.Instance.GetControlSetting().InputDeviceType;

    /// <summary>True if touch controls are to be shown.</summary>
    public static bool IsTouchScreen() =>
        GameDataManager.isRemotePlay || !Instance.IsKeyboardMouseConnected() && !Instance.IsGamePadConnected();

    /// <summary>Enables the game's actions for an owner, unless another one disables them. An owner added twice must be removed twice.</summary>
    public void AddUsage(object owner) => Add(_usageList, _isInUse, owner);

    public void RemoveUsage(object owner) => Remove(_usageList, _isInUse, owner);

    /// <summary>Disables the game's actions, even if other owners use them: for a menu, a chat line, a free cursor.</summary>
    public void AddDisable(object owner) => Add(_disableList, _isInDisable, owner);

    public void RemoveDisable(object owner) => Remove(_disableList, _isInDisable, owner);

    /// <summary>True if the player uses keyboard and mouse: by choice, or because they are connected.</summary>
    public bool IsKeyboardMouseConnected() => ChosenDevice switch
    {
        // Ignore keyboard and mouse on mobile devices: some of these always report a keyboard.
        InputDeviceType.AutoDetect => !GameDataManager.isMobile && (_devices.Keyboard.IsConnected || _devices.Mouse.IsConnected),
        InputDeviceType chosen => chosen == InputDeviceType.ForceKeyboardMouse
    };

    /// <summary>True if the player uses a gamepad: by choice, or because one is connected.</summary>
    public bool IsGamePadConnected() => ChosenDevice switch
    {
        InputDeviceType.AutoDetect => !GameDataManager.isMobile && _devices.Gamepads.Count > 0,
        InputDeviceType chosen => chosen == InputDeviceType.ForceGamePad
    };

    /// <summary>Creates and enables an action that <see cref="AddDisable"/> does not affect. The caller must disable it in the end.</summary>
    /// <param name="inputName">Name of the action in the log.</param>
    /// <param name="binding">Its control, as in "&lt;Keyboard&gt;/f10".</param>
    /// <param name="onPerformed">Called at each press.</param>
    public InputAction AddInputButton(string inputName, string binding, Action<InputActionContext> onPerformed)
    {
        var action = new InputAction(inputName, binding);
        action.Enable();
        action.Performed += onPerformed;
        return action;
    }

    /// <summary>
    /// Called by a screen that has handled Escape or Start itself. If Steam also sends
    /// the other of the two presses, <see cref="HandleExitMenu"/> ignores that one.
    /// </summary>
    internal void NoteMenuPress(bool isGamepad) => _lastMenuPress = (isGamepad, SceneHost.Current.RealNow);

    protected override void OnCreated()
    {
        base.OnCreated();
        _devices = SceneHost.Current.Service<InputDevices>();
        gameControl = new GameControl();
        gameControl.Enable();
        menuControl = new MenuControl();
        menuControl.Enable();
        menuControl.Menu.GamePadMenu.Performed += HandleExitMenu;
        menuControl.Menu.Exit.Performed += OnExit;
        _isInUse.OnValueChanged += RefreshGameControl;
        _isInDisable.OnValueChanged += RefreshGameControl;
    }

    protected override void OnFrame(float dt)
    {
        if (!CommonDataManager.IsValid)
            return;

        IsGamePadInHand.Set(IsGamePadConnected() && (ChosenDevice == InputDeviceType.ForceGamePad || _devices.IsGamepadInHand));
        IsGamePadInForce.Set(IsGamePadConnected());
        foreach (InputEvent e in _devices.Events)
        {
            if (e.Kind == InputEventKind.LayoutChanged)
                OnLayoutChanged.Invoke();
        }

        if (IsTouchInForce.Get() == IsTouchScreen())
            return;

        // Touch needs large buttons, which fill the screen: do not enlarge the layout further in small windows.
        UiHost ui = SceneHost.Current.Service<UiService>().Ui;
        ui.KeepDesignSize = !IsTouchInForce.Get();
        ui.Documents.Classes.Set(TouchLayoutClass, ui.KeepDesignSize);
        IsTouchInForce.Set(ui.KeepDesignSize);
    }

    private static void Add(List<object> owners, PropValue<bool> hasOwners, object owner)
    {
        owners.Add(owner);
        hasOwners.Set(true);
    }

    private static void Remove(List<object> owners, PropValue<bool> hasOwners, object owner)
    {
        owners.Remove(owner);
        hasOwners.Set(owners.Count > 0);
    }

    private void RefreshGameControl(bool before, bool now) => ToggleControl(_isInUse.Get() && !_isInDisable.Get());

    private void ToggleControl(bool state)
    {
        GameLog.Info(LogModule.Resource, $"Toggle Game Control: {state}");
        if (CompatibleInputManager.IsValid)
            CompatibleInputManager.Instance.canMouseControl = state;
        if (state)
            gameControl.Enable();
        else
            gameControl.Disable();
    }

    /// <summary>Handles the back key, but not "back" on a mouse or gamepad: a gamepad opens and closes the menu with Start.</summary>
    private void OnExit(InputActionContext context)
    {
        if (context.Control?.Device is not (Gamepad or Mouse))
            HandleExitMenu(context);
    }

    private void HandleExitMenu(InputActionContext press)
    {
        (bool IsGamepad, double Time) last = _lastMenuPress;
        _lastMenuPress = (press.Control?.Device is Gamepad, press.Time);

        // Do not take the absolute difference of the times: after a long frame,
        // the duplicate may be much older than the time set by NoteMenuPress.
        if (last.IsGamepad != _lastMenuPress.IsGamepad && press.Time - last.Time < DebounceTime)
            return;

        // In screenshot mode this key shows the screens again. A player who has
        // hidden them by accident must not quit through an invisible menu.
        if (ScreenshotModeManager.IsValid && ScreenshotModeManager.Instance.IsScreenshotMode)
        {
            ScreenshotModeManager.Instance.ToggleScreenshotMode();
            return;
        }

        var context = new ExitContext();
        ExitEvent.Instance.Invoke(context);
        if (context.TryUse())
            GameDialog.Ask(LocalizationManager.Get("QuitGameConfirm"), static () => SceneHost.Current.Service<DisplayService>().Display.RequestClose());
    }
}
