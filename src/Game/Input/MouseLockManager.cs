namespace Vantrel.Core;

/// <summary>
/// Decides in battle whether the mouse turns the view or moves a cursor. Units ask to lock it, panels ask to free it, and one
/// panel is enough to free it. Outside of a battle the cursor is free, and requests do not count.
/// </summary>
public sealed class MouseLockManager : IManager<MouseLockManager>
{
    private readonly List<object> _locks = [], _unlocks = [];
    private bool _isLocked;

    /// <summary>True while a game mode runs.</summary>
    public static bool UseNewLockFlag { get; set; }

    /// <summary>Of both kinds. None is left after a battle, or somebody forgot to withdraw.</summary>
    public int RequestCount => _locks.Count + _unlocks.Count;

    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    /// <summary>True also while somebody else keeps the cursor free.</summary>
    public bool AsksForLock(object owner) => _locks.Contains(owner);

    /// <summary>Who adds itself twice has to remove itself twice. The same holds for the other list.</summary>
    public void AddLock(object owner) => Change(() => _locks.Add(owner));

    public void RemoveLock(object owner) => Change(() => _locks.Remove(owner));

    public void AddUnLock(object owner) => Change(() => _unlocks.Add(owner));

    public void RemoveUnLock(object owner) => Change(() => _unlocks.Remove(owner));

    /// <summary>Forgets all requests, between one place and the next.</summary>
    public void Clear()
    {
        _locks.Clear();
        _unlocks.Clear();
        CheckLock();
    }

    public bool GetIsLock() => UseNewLockFlag ? _isLocked : Display.Cursor == CursorMode.Locked;

    /// <summary>Mouse and sticks mean the screens: they neither turn a view nor fire. Fingers have controls of their own for that.</summary>
    public bool IsPointing => !GetIsLock() && !InputActionManager.IsTouchScreen();

    /// <summary>With touch controls the mouse is a finger, which has to reach them.</summary>
    internal static void ApplyCursor(bool isLocked) =>
        Display.Cursor = isLocked && !InputActionManager.IsTouchScreen() ? CursorMode.Locked : CursorMode.Free;

    protected override void OnFirstFrame()
    {
        InputAction key = InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse;
        key.Started += OnUnlockKeyDown;
        key.Canceled += OnUnlockKeyUp;
        InputActionManager.Instance.IsTouchInForce.OnValueChanged += OnTouchChanged;
        InputActionManager.Instance.IsGamePadInForce.OnValueChanged += OnGamePadChanged;
    }

    protected override void OnRemoved()
    {
        if (InputActionManager.IsValid)
        {
            InputAction key = InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse;
            key.Started -= OnUnlockKeyDown;
            key.Canceled -= OnUnlockKeyUp;
            InputActionManager.Instance.IsTouchInForce.OnValueChanged -= OnTouchChanged;
            InputActionManager.Instance.IsGamePadInForce.OnValueChanged -= OnGamePadChanged;
        }

        UseNewLockFlag = false;
        base.OnRemoved();
    }

    /// <summary>A key frees the cursor while it is held. On a gamepad the same thumbs have to move the cursor, so that a second press locks it again.</summary>
    private void OnUnlockKeyDown(InputActionContext context)
    {
        if (context.Control?.Device is Gamepad && _unlocks.Contains(this))
            RemoveUnLock(this);
        else
            AddUnLock(this);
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
        bool isLocked = _unlocks.Count == 0 && _locks.Count > 0;
        if (isLocked == _isLocked)
            return;

        _isLocked = isLocked;
        ApplyCursor(isLocked);
    }

    private void OnTouchChanged(bool wasTouch, bool isTouch) => ApplyCursor(_isLocked);

    /// <summary>Nobody could press its button a second time.</summary>
    private void OnGamePadChanged(bool wasInForce, bool isInForce)
    {
        if (!isInForce)
            RemoveUnLock(this);
    }
}
