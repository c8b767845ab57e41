/*
 * Passes touch input on to the soldier. Movement, firing, jumping and crouching go to the pawn's
 * ArmyInputComponent, while zoom, reload and weapon changes go to its ArmyPlayerBehavior. The
 * wiring is done once, on activation, and is left out when there is no touch screen or the pawn
 * has no such behaviour.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Touch controls of a soldier. No need to unsubscribe from the elements: they are destroyed with this component.</summary>
public sealed class ArmyMobileInputComponent : ArmyUIComponent
{
    /// <summary>Fraction of the stick's full travel beyond which a push forwards makes the soldier sprint.</summary>
    private const float SprintStickThreshold = 0.9f;

    private bool _isFireHeld, _isSubFireHeld;

    public override void OnActivate()
    {
        view.android.IsVisible = InputActionManager.IsTouchScreen();
        if (!view.android.IsVisible || !ArmyPawn.TryGetBehavior(out ArmyPlayerBehavior? player))
            return;

        ArmyInputComponent input = ArmyPawn.Entity.Get<ArmyInputComponent>()!;
        view.moveJoystick.OnStartJoystickMovement += (_, push) => Walk(push);
        view.moveJoystick.OnJoystickMovement += (_, push) => Walk(push);
        // Lifting the finger sends a zero push, which also ends the sprint.
        view.moveJoystick.OnEndJoystickMovement += _ => Walk(Vector2.Zero);
        view.fire.OnPressUI += (_, isHeld) => Fire(ref _isFireHeld, isHeld);
        view.subFire.OnPressUI += (_, isHeld) => Fire(ref _isSubFireHeld, isHeld);
        OnClick(view.zoom, player.RequestToggleZoom);
        OnClick(view.jump, input.RequestJump);
        OnClick(view.reload, player.RequestReload);
        OnClick(view.crouch, input.RequestCrouch);
        OnClick(view.switchWeapon, () => player.SelectWeapon(Container.driver.CurrentWeaponId + 1));

        void Walk(Vector2 push)
        {
            input.SetWalkInput(push);
            // The length counts sideways travel too: (0.3, 0.9) has a length of about 0.95 and
            // sprints, while (0, -0.95) is long enough but points backwards.
            input.SetWantsRun(push.Length() > SprintStickThreshold && push.Y > 0);
        }

        // Two buttons share one trigger. Each keeps its own flag, so letting go of one while the
        // other is held doesn't stop the fire.
        void Fire(ref bool trigger, bool isHeld)
        {
            trigger = isHeld;
            input.SetFireHeld(_isFireHeld || _isSubFireHeld);
        }

        static void OnClick(Button button, Action action) => button.Click += (_, _) => action();
    }
}
