namespace Vantrel.Core;

/// <summary>
/// Owns all actions of the player. Those of the game are on while somebody uses them and nobody suppresses them; those of the
/// menus always. It also knows what the player holds in their hands, and asks whether to quit when nobody wants the back key.
/// </summary>
public sealed class InputActionManager : IManager<InputActionManager>
{
    /// <summary>Screens lie below an element of this class while touch is in force. Their styles make room for fingers.</summary>
    public const string TouchLayoutClass = "g-touch";

    /// <summary>In seconds. Steam may send Escape along with a gamepad's Start: within this time both are one press.</summary>
    private const double DebounceTime = 0.1;

    private readonly List<object> _usageList = [], _disableList = [];
    private readonly PropValue<bool> _isInUse = new(false), _isInDisable = new(false);
    private InputDevices _devices = null!;
    private (bool IsGamepad, double Time) _lastMenuPress;

    public GameControl gameControl { get; private set; } = null!;
    public MenuControl menuControl { get; private set; } = null!;

    /// <summary><see cref="IsTouchScreen"/> as of this frame, for those who must follow a change of the settings.</summary>
    public PropValue<bool> IsTouchInForce { get; } = new();

    /// <summary><see cref="IsGamePadConnected"/> as of this frame: with one, some displays have more buttons.</summary>
    public PropValue<bool> IsGamePadInForce { get; } = new();

    /// <summary>The player holds the gamepad, which may also lie beside mouse and keyboard: its buttons are named, not their keys.</summary>
    public PropValue<bool> IsGamePadInHand { get; } = new();

    /// <summary>The keys have other letters now.</summary>
    public StableEvent OnLayoutChanged { get; } = new();

    private static InputDeviceType ChosenDevice => CommonDataManager.Instance.GetControlSetting().InputDeviceType;

    /// <summary>True if touch controls are to be shown.</summary>
    public static bool IsTouchScreen() =>
        GameDataManager.isRemotePlay || !Instance.IsKeyboardMouseConnected() && !Instance.IsGamePadConnected();

    /// <summary>Somebody plays and needs the game's actions. Who adds itself twice has to remove itself twice.</summary>
    public void AddUsage(object owner) => Add(_usageList, _isInUse, owner);

    public void RemoveUsage(object owner) => Remove(_usageList, _isInUse, owner);

    /// <summary>Keeps the game's actions off, whoever uses them: for a menu, a chat line, a free cursor.</summary>
    public void AddDisable(object owner) => Add(_disableList, _isInDisable, owner);

    public void RemoveDisable(object owner) => Remove(_disableList, _isInDisable, owner);

    /// <summary>True if the player uses keyboard and mouse, by choice or because they are there.</summary>
    public bool IsKeyboardMouseConnected() => ChosenDevice switch
    {
        // Systems report a keyboard whether there is one or not.
        InputDeviceType.AutoDetect => !GameDataManager.isMobile && (_devices.Keyboard.IsConnected || _devices.Mouse.IsConnected),
        InputDeviceType chosen => chosen == InputDeviceType.ForceKeyboardMouse
    };

    /// <summary>True if the player uses a gamepad, by choice or because one is there.</summary>
    public bool IsGamePadConnected() => ChosenDevice switch
    {
        InputDeviceType.AutoDetect => !GameDataManager.isMobile && _devices.Gamepads.Count > 0,
        InputDeviceType chosen => chosen == InputDeviceType.ForceGamePad
    };

    /// <summary>A button of its own, outside both sets and always on. It belongs to the caller.</summary>
    /// <param name="inputName">What it is called in the log.</param>
    /// <param name="binding">Its control, as in "&lt;Keyboard&gt;/f10".</param>
    /// <param name="onPerformed">Called at each press.</param>
    public InputAction AddInputButton(string inputName, string binding, Action<InputActionContext> onPerformed)
    {
        var action = new InputAction(inputName, binding);
        action.Enable();
        action.Performed += onPerformed;
        return action;
    }

    /// <summary>To be called by a screen that has taken Escape or Start for itself: if Steam sends the other one along, it is ignored.</summary>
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

        // Fingers need large buttons, and those all the room there is.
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

    /// <summary>Mice and gamepads have buttons that mean "back", but not "close the menu": a gamepad has Start for that.</summary>
    private void OnExit(InputActionContext context)
    {
        if (context.Control?.Device is not (Gamepad or Mouse))
            HandleExitMenu(context);
    }

    private void HandleExitMenu(InputActionContext press)
    {
        (bool IsGamepad, double Time) last = _lastMenuPress;
        _lastMenuPress = (press.Control?.Device is Gamepad, press.Time);

        // After a long frame, the echo of a noted press may be much older than the note.
        if (last.IsGamepad != _lastMenuPress.IsGamepad && press.Time - last.Time < DebounceTime)
            return;

        // Whoever has hidden all screens by accident tries this key first, and must not leave by a menu that nobody sees.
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
