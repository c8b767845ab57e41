namespace Vantrel.Core;

/// <summary>
/// Locks the cursor for a unit that is flown without a game mode, unless Alt or Tab is held. While a mode runs, it
/// is inactive, and <see cref="MouseLockManager"/> decides. The module is removed with its scene.
/// </summary>
public sealed class MouseLockModule : SceneComponent
{
    private static MouseLockModule? instance;

    private bool isHideMode;

    public static MouseLockModule Instance => instance.Exists() ? instance : instance = Scene.Create(nameof(MouseLockModule)).Add<MouseLockModule>();

    public bool isLock { get; private set; }

    public void Hide() => isHideMode = true;

    public void Show() => isHideMode = false;

    protected override void OnFrame(float dt)
    {
        MenuControl.MenuActions keys = InputActionManager.Instance.menuControl.Menu;
        bool wantsLock = isHideMode && !keys.LeftAlt.IsPressed && !keys.Tab.IsPressed;
        if (MouseLockManager.UseNewLockFlag || wantsLock == isLock)
            return;

        isLock = wantsLock;
        GameLog.Info(LogModule.Input, $"OnLockStateChanged {isLock}");
        MouseLockManager.ApplyCursor(isLock ? CursorMode.Locked : CursorMode.Free);
        if (isLock)
            InputActionManager.Instance.RemoveDisable(this);
        else
            InputActionManager.Instance.AddDisable(this);
    }

    protected override void OnRemoved()
    {
        instance = null;
        if (GameRoot.IsQuitting)
            return;

        InputActionManager.Instance.RemoveDisable(this);
        if (!MouseLockManager.UseNewLockFlag)
            MouseLockManager.ApplyCursor(CursorMode.Free);
    }
}
