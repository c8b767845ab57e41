namespace Vantrel.Core;

/// <summary>Disables the game's actions and frees the cursor while its object is active.</summary>
public sealed class UIBlockInputComponent : SceneComponent
{
    protected override void OnEnabled()
    {
        InputActionManager.Instance.AddDisable(this);
        MouseLockManager.Instance.AddUnLock(this);
    }

    protected override void OnDisabled()
    {
        // When the game ends, the managers may be removed first.
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }
}
