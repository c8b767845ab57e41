namespace Vantrel.Core;

/// <summary>
/// What the player's pointing device says in this frame, in the terms of each kind of unit. Everything is at rest while the
/// game's actions are off.
/// </summary>
[FrameOrder(-1000)]
public sealed class CompatibleInputManager : IManager<CompatibleInputManager>
{
    /// <summary>
    /// A mouse and its wheel say how far, a stick or a key how fast: at this rate it moves as far in a frame as its action says.
    /// Without it, players with more frames a second would turn faster.
    /// </summary>
    private const float StickFramesPerSecond = 60;

    public readonly PropValue<bool> isMainGunPressed = new(false);
    public readonly PropValue<bool> isTurretLocked = new(false);
    public readonly PropValue<bool> isWeaponFire = new(false);
    public readonly PropValue<bool> isWeaponAim = new(false);

    private WheelStepAccumulator _zoomWheel, _weaponWheel;

    /// <summary>Set by <see cref="InputActionManager"/>.</summary>
    public bool canMouseControl { get; set; } = true;

    public Vector2 groundMouseDelta { get; private set; }
    public Vector2 flightMouseDelta { get; private set; }
    public Vector2 armyMouseDelta { get; private set; }

    /// <summary>Zoom for what drives and another weapon for soldiers, in notches of the wheel.</summary>
    public int groundScroll { get; private set; }
    public int armyScroll { get; private set; }

    /// <summary>What the throttle changes by.</summary>
    public float flightScroll { get; private set; }

    private static Mouse Mouse => SceneHost.Current.Service<InputDevices>().Mouse;

    protected override void OnFrame(float dt)
    {
        // Actions that are off are at rest.
        GameControl control = InputActionManager.Instance.gameControl;
        float stick = GameTime.RealDelta * StickFramesPerSecond;
        float look = !canMouseControl ? 0 : Mouse.Delta == Vector2.Zero ? stick : 1;
        groundMouseDelta = control.Ground.CameraMove.Vector * look;
        flightMouseDelta = control.Aviation.CameraMove.Vector * look;
        armyMouseDelta = control.Army.FPCameraMove.Vector * look;
        groundScroll = canMouseControl ? _zoomWheel.ReadSteps(control.Ground.Zoom) : 0;
        armyScroll = canMouseControl ? _weaponWheel.ReadSteps(control.Army.SwitchWeapon) : 0;
        flightScroll = !canMouseControl ? 0 : control.Aviation.Throttle.Value * (Mouse.Scroll == Vector2.Zero ? stick : 1);
        isMainGunPressed.Set(canMouseControl && control.Ground.MainGunFire.IsPressed);
        isTurretLocked.Set(canMouseControl && control.Ground.LockTurret.IsPressed);
        isWeaponFire.Set(canMouseControl && control.Army.WeaponFire.IsPressed);
        isWeaponAim.Set(canMouseControl && control.Army.WeaponAim.IsPressed);
    }

    /// <summary>Gives whole notches. A touch pad, or a wheel with fine steps, reports parts of one in many frames in a row.</summary>
    private struct WheelStepAccumulator
    {
        /// <summary>So many parts that add up to a notch may have lost by rounding.</summary>
        private const float Tolerance = 0.001f;

        private float _remainder;

        public int ReadSteps(InputAction wheel)
        {
            // A button in its place stays down: each press is a notch.
            if (Mouse.Scroll == Vector2.Zero)
                return wheel.WasPressedThisFrame ? MathF.Sign(wheel.PressValue) : 0;

            // The binding only tells the direction: where the wheel stands in the place of a key, its value is 1 however far it turns.
            float notches = Mouse.Scroll.Y != 0 ? Mouse.Scroll.Y : Mouse.Scroll.X;
            float turned = MathF.Sign(wheel.Value) * MathF.Abs(notches);
            _remainder = turned * _remainder < 0 ? turned : _remainder + turned;
            int whole = (int)(_remainder + MathF.CopySign(Tolerance, _remainder));
            _remainder -= whole;
            return whole;
        }
    }
}
