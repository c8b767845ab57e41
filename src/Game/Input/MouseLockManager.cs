namespace Vantrel.Core;

/// <summary>
/// Decides in battle whether the mouse turns the view or moves a cursor. Units ask to lock it, panels ask to free it, and one
/// panel is enough to free it. A commander's view keeps a cursor that nobody locks inside the window. Outside of a battle the
/// cursor is free, and requests do not count.
/// </summary>
public sealed class MouseLockManager : IManager<MouseLockManager>
{
    private readonly List<object> _locks = [], _unlocks = [], _confinements = [];

    /// <summary>What the requests come to.</summary>
    private CursorMode _mode;

    /// <summary>True while a game mode runs.</summary>
    public static bool UseNewLockFlag { get; set; }

    /// <summary>Of all kinds. None is left after a battle, or somebody forgot to withdraw.</summary>
    public int RequestCount => _locks.Count + _unlocks.Count + _confinements.Count;

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    /// <summary>True also while somebody else keeps the cursor free.</summary>
    public bool AsksForLock(object owner) => _locks.Contains(owner);

    /// <summary>Who adds itself twice has to remove itself twice. The same holds for the other lists.</summary>
    public void AddLock(object owner) => Change(() => _locks.Add(owner));

    public void RemoveLock(object owner) => Change(() => _locks.Remove(owner));

    public void AddUnLock(object owner) => Change(() => _unlocks.Add(owner));

    public void RemoveUnLock(object owner) => Change(() => _unlocks.Remove(owner));

    public void AddConfinement(object owner) => Change(() => _confinements.Add(owner));

    public void RemoveConfinement(object owner) => Change(() => _confinements.Remove(owner));

    /// <summary>Forgets all requests, between one place and the next.</summary>
    public void Clear()
    {
        _locks.Clear();
        _unlocks.Clear();
        _confinements.Clear();
        CheckLock();
    }

    public bool GetIsLock() => (UseNewLockFlag ? _mode : Display.Cursor) == CursorMode.Locked;

    /// <summary>Mouse and sticks mean the screens: they neither turn a view nor fire. Fingers have controls of their own for that.</summary>
    public bool IsPointing => !GetIsLock() && !InputActionManager.IsTouchScreen();

    /// <summary>With touch controls the mouse is a finger, which has to reach them.</summary>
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
    /// A key frees the cursor while it is held, and ends what a gamepad has begun. On a gamepad the same thumbs have to move the cursor, so that a
    /// second press locks it again.
    /// </summary>
    private void OnUnlockKeyDown(InputActionContext context)
    {
        if (!_unlocks.Contains(this))
            AddUnLock(this);
        else if (context.Control?.Device is Gamepad)
            RemoveUnLock(this);
    }

    /// <summary>Ends what a press on a gamepad has begun. Whoever still holds a key down goes on pointing.</summary>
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

    /// <summary>Nobody could press its button a second time.</summary>
    private void OnGamePadChanged(bool wasInForce, bool isInForce)
    {
        if (!isInForce)
            RemoveUnLock(this);
    }
}
