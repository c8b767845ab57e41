namespace Vantrel.Core.FPS;

/// <summary>Player input for a soldier, from keys, gamepad or touch. Presses are buffered until they are read.</summary>
public sealed class ArmyInputComponent : GameComponent, IPawnInputBinding
{
    /// <summary>Tangent of 20°: a thumb that moves sideways may deviate this far backwards.</summary>
    private const float SidewaysSlip = 0.364f;

    private bool _jump;
    private bool _crouchToggle;
    private bool _firePressed;
    private Vector2 _mobileLookDelta;

    /// <summary>Movement input to the right and forwards.</summary>
    public Vector2 WalkInput
    {
        get;
        private set => field = value.Y < 0 && -value.Y <= SidewaysSlip * MathF.Abs(value.X) ? value with { Y = 0 } : value;
    }

    public bool WantsRun { get; private set; }
    public bool FireHeld { get; private set; }

    public void BindPlayerInput(PlayerInputBinder binder)
    {
        binder.Bind(ResetIntent, ResetIntent);
        binder.BindValueChanged(InputActionManager.Instance.IsTouchInForce, (_, _) => ResetIntent());
        binder.BindVtrEvent<VehicleCameraMoveEvent>(drag => _mobileLookDelta += new Vector2(drag.Delta.X, -drag.Delta.Y));
        binder.BindValueChanged(CompatibleInputManager.Instance.isWeaponFire, (_, isHeld) => SetFireHeld(isHeld));
    }

    public void ReadDesktopInput()
    {
        GameControl.ArmyActions keys = InputActionManager.Instance.gameControl.Army;
        WalkInput = keys.Move.Vector;
        WantsRun = keys.Sprint.IsPressed;
        _jump |= keys.Jump.WasPerformedThisFrame;
        _crouchToggle |= keys.Crouch.WasPerformedThisFrame;
    }

    public void SetWalkInput(Vector2 input) => WalkInput = input;
    public void SetWantsRun(bool wantsRun) => WantsRun = wantsRun;
    public void SetFireHeld(bool held) => (FireHeld, _firePressed) = (held, _firePressed || held);
    public void RequestJump() => _jump = true;
    public void RequestCrouch() => _crouchToggle = true;

    public bool ConsumeJump() => Consume(ref _jump);
    public bool ConsumeCrouchToggle() => Consume(ref _crouchToggle);

    /// <summary>Whether the trigger is held, or was tapped between two frames.</summary>
    public bool ConsumeFire() => Consume(ref _firePressed) || FireHeld;

    /// <summary>Degrees to the right and upwards that fingers have dragged.</summary>
    public Vector2 ConsumeLookDelta() => Consume(ref _mobileLookDelta);

    public void ResetIntent()
    {
        WantsRun = FireHeld = _jump = _crouchToggle = _firePressed = false;
        WalkInput = _mobileLookDelta = Vector2.Zero;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ResetIntent();
    }

    private static T Consume<T>(ref T latch) where T : struct
    {
        (T taken, latch) = (latch, default);
        return taken;
    }
}
