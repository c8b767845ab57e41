using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Locks the player's control of the editor's camera while the editor is busy. While the player turns the camera with the mouse, panels
/// ignore the pointer.
/// </summary>
public sealed class WorkshopCameraOwnership(FreeCamera freeCamera, WorkshopFlyGhost flyGhost, Func<bool> isBusy, Func<bool> isMobile)
{
    private readonly PropValue<bool> _rightDragging = new(), _busy = new();

    public void Attach()
    {
        _rightDragging.OnValueChanged += HandleChange;
        _busy.OnValueChanged += HandleChange;
        Apply();
    }

    /// <summary>Locks or frees the camera. Must be called in the late update of each frame, after the editor's tools have been updated.</summary>
    public void Poll()
    {
        _busy.Set(isBusy());
        _rightDragging.Set(!isMobile() && !_busy.Get() && InputActionManager.Instance.menuControl.Menu.RightMouseButton.IsPressed);
    }

    public void StopFlying() => flyGhost.SetFlying(false);

    public void Detach()
    {
        _rightDragging.OnValueChanged -= HandleChange;
        _busy.OnValueChanged -= HandleChange;
        freeCamera.RemoveLockInput(this);
    }

    private void HandleChange(bool before, bool now) => Apply();

    private void Apply()
    {
        if (_busy.Get())
            freeCamera.AddLockInput(this);
        else
            freeCamera.RemoveLockInput(this);
        flyGhost.SetFlying(_rightDragging.Get());
    }
}

/// <summary>Panels that ignore the pointer while the player turns the camera with the mouse.</summary>
public sealed class WorkshopFlyGhost(params Control[] panels)
{
    private bool _flying;

    public void SetFlying(bool flying)
    {
        if (flying == _flying)
            return;

        _flying = flying;

        // Do not disable the panels: all buttons would turn grey whenever the player looks around.
        foreach (Control panel in panels)
            panel.IsHitTestVisible = !flying;
    }
}
