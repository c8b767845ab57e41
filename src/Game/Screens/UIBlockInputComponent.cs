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
        // The managers may go first when the game ends.
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }
}
