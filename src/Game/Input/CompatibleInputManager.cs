namespace Vantrel.Core;

/// <summary>
/// Pointer and wheel input of this frame, converted for each kind of unit. All values are 0 while the game's actions are disabled.
/// </summary>
[FrameOrder(-1000)]
public sealed class CompatibleInputManager : IManager<CompatibleInputManager>
{
    /// <summary>
    /// Converts the speed that a stick or key reports into a distance for each frame. A mouse already
    /// reports a distance. Without this factor, players with a higher frame rate would turn faster.
    /// </summary>
    private const float StickFramesPerSecond = 60;

    /// <summary>Change of the throttle for each notch of the wheel, in percent. It is the same for all bindings of the wheel.</summary>
    private const float ThrottlePerNotch = 6;

    public readonly PropValue<bool> isMainGunPressed = new(false);
    public readonly PropValue<bool> isTurretLocked = new(false);
    public readonly PropValue<bool> isWeaponFire = new(false);
    public readonly PropValue<bool> isWeaponAim = new(false);

    private WheelStepAccumulator _zoomWheel, _weaponWheel;

    /// <summary>If false, the player's view, wheel and fire inputs are 0. Set by <see cref="InputActionManager"/>.</summary>
    public bool canMouseControl { get; set; } = true;

    public Vector2 groundMouseDelta { get; private set; }
    public Vector2 flightMouseDelta { get; private set; }
    public Vector2 armyMouseDelta { get; private set; }

    /// <summary>Notches of the wheel, for zooming and for the choice of a soldier's weapon.</summary>
    public int groundScroll { get; private set; }
    public int armyScroll { get; private set; }

    /// <summary>Change of the throttle in this frame, in percent.</summary>
    public float flightScroll { get; private set; }

    private static Mouse Mouse => SceneHost.Current.Service<InputDevices>().Mouse;

    /// <summary>How far the wheel was turned in this frame, in either direction.</summary>
    private static float WheelNotches => MathF.Abs(Mouse.Scroll.Y != 0 ? Mouse.Scroll.Y : Mouse.Scroll.X);

    protected override void OnFrame(float dt)
    {
        // No check whether actions are disabled: the value of a disabled action is 0.
        GameControl control = InputActionManager.Instance.gameControl;
        float stick = GameTime.RealDelta * StickFramesPerSecond;
        float look = !canMouseControl ? 0 : Mouse.Delta == Vector2.Zero ? stick : 1;
        groundMouseDelta = control.Ground.CameraMove.Vector * look;
        flightMouseDelta = control.Aviation.CameraMove.Vector * look;
        armyMouseDelta = control.Army.FPCameraMove.Vector * look;
        groundScroll = canMouseControl ? _zoomWheel.ReadSteps(control.Ground.Zoom) : 0;
        armyScroll = canMouseControl ? _weaponWheel.ReadSteps(control.Army.SwitchWeapon) : 0;
        float throttle = control.Aviation.Throttle.Value;
        flightScroll = !canMouseControl ? 0 : Mouse.Scroll == Vector2.Zero ? throttle * stick : MathF.Sign(throttle) * WheelNotches * ThrottlePerNotch;
        isMainGunPressed.Set(canMouseControl && control.Ground.MainGunFire.IsPressed);
        isTurretLocked.Set(canMouseControl && control.Ground.LockTurret.IsPressed);
        isWeaponFire.Set(canMouseControl && control.Army.WeaponFire.IsPressed);
        isWeaponAim.Set(canMouseControl && control.Army.WeaponAim.IsPressed);
    }

    /// <summary>Accumulates fractions of wheel steps into whole notches. A touchpad or a fine wheel reports fractions over many frames.</summary>
    private struct WheelStepAccumulator
    {
        /// <summary>Tolerance for rounding errors of fractions that add up to a notch.</summary>
        private const float Tolerance = 0.001f;

        private float _remainder;

        public int ReadSteps(InputAction wheel)
        {
            // If a button is bound instead of the wheel, each press is one notch.
            if (Mouse.Scroll == Vector2.Zero)
                return wheel.WasPressedThisFrame ? MathF.Sign(wheel.PressValue) : 0;

            // The binding only gives the direction: the value of a wheel that is bound like a key is at most 1.
            float turned = MathF.Sign(wheel.Value) * WheelNotches;
            _remainder = turned * _remainder < 0 ? turned : _remainder + turned;
            int whole = (int)(_remainder + MathF.CopySign(Tolerance, _remainder));
            _remainder -= whole;
            return whole;
        }
    }
}
