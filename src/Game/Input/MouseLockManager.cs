namespace Vantrel.Core;

/// <summary>
/// Decides in game modes whether the mouse rotates the view or moves a cursor. A single unlock has priority over all locks.
/// A commander's view confines the free cursor to the window. Outside game modes, requests are ignored.
/// </summary>
public sealed class MouseLockManager : IManager<MouseLockManager>
{
    private readonly List<object> _locks = [], _unlocks = [], _confinements = [];

    /// <summary>The cursor mode that results from all requests.</summary>
    private CursorMode _mode;

    /// <summary>True while a game mode runs.</summary>
    public static bool UseNewLockFlag { get; set; }

    /// <summary>Number of all requests. It must be 0 after a battle; otherwise an owner has not removed its request.</summary>
    public int RequestCount => _locks.Count + _unlocks.Count + _confinements.Count;

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    /// <summary>True if the owner has requested a lock, even if another request keeps the cursor free.</summary>
    public bool AsksForLock(object owner) => _locks.Contains(owner);

    /// <summary>Requests a lock. Locks, unlocks and confinements are counted: an owner added twice must be removed twice.</summary>
    public void AddLock(object owner) => Change(() => _locks.Add(owner));

    public void RemoveLock(object owner) => Change(() => _locks.Remove(owner));

    public void AddUnLock(object owner) => Change(() => _unlocks.Add(owner));

    public void RemoveUnLock(object owner) => Change(() => _unlocks.Remove(owner));

    public void AddConfinement(object owner) => Change(() => _confinements.Add(owner));

    public void RemoveConfinement(object owner) => Change(() => _confinements.Remove(owner));

    /// <summary>Removes all requests when the scene changes.</summary>
    public void Clear()
    {
        _locks.Clear();
        _unlocks.Clear();
        _confinements.Clear();
        CheckLock();
    }

    public bool GetIsLock() => (UseNewLockFlag ? _mode : Display.Cursor) == CursorMode.Locked;

    /// <summary>True while mouse and sticks move a cursor. Always false for touch, which has separate controls.</summary>
    public bool IsPointing => !GetIsLock() && !InputActionManager.IsTouchScreen();

    /// <summary>
    /// Sets the cursor's mode. In touch mode the cursor always stays free: the mouse acts as a finger that presses the touch controls.
    /// </summary>
    internal static void ApplyCursor(CursorMode mode) => Display.Cursor = InputActionManager.IsTouchScreen() ? CursorMode.Free : mode;

    protected override void OnFirstFrame()
    {
        InputActionManager input = InputActionManager.Instance;
        InputAction key = input.gameControl.VehicleBase.UnlockMouse;
        Listen(() => key.Started += OnUnlockKeyDown, () => key.Started -= OnUnlockKeyDown);
        Listen(() => key.Canceled += OnUnlockKeyUp, () => key.Canceled -= OnUnlockKeyUp);
        Listen(input.IsTouchInForce, (_, _) => ApplyCursor(_mode));
        Listen(input.IsGamePadInForce, OnGamePadChanged);
    }

    protected override void OnRemoved()
    {
        UseNewLockFlag = false;
        base.OnRemoved();
    }

    /// <summary>
    /// A key frees the cursor while it is held. A gamepad's button frees it at the first press and locks it at the second, as the
    /// player needs his thumbs to move the cursor. Releasing a key also ends an unlock by the gamepad.
    /// </summary>
    private void OnUnlockKeyDown(InputActionContext context)
    {
        if (!_unlocks.Contains(this))
            AddUnLock(this);
        else if (context.Control?.Device is Gamepad)
            RemoveUnLock(this);
    }

    /// <summary>Ends an unlock by the gamepad. The cursor stays free while the key is held.</summary>
    public void EndGamepadUnlock()
    {
        if (!InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse.IsPressed)
            RemoveUnLock(this);
    }

    private void OnUnlockKeyUp(InputActionContext context)
    {
        if (context.Control?.Device is not Gamepad)
            RemoveUnLock(this);
    }

    private void Change(Action change)
    {
        if (!UseNewLockFlag)
            return;

        change();
        CheckLock();
    }

    private void CheckLock()
    {
        CursorMode mode = _unlocks.Count > 0 ? CursorMode.Free : _locks.Count > 0 ? CursorMode.Locked : _confinements.Count > 0 ? CursorMode.Confined : CursorMode.Free;
        if (mode == _mode)
            return;

        _mode = mode;
        ApplyCursor(mode);
    }

    /// <summary>Ends an unlock by a gamepad that is no longer in use.</summary>
    private void OnGamePadChanged(bool wasInForce, bool isInForce)
    {
        if (!isInForce)
            RemoveUnLock(this);
    }
}
