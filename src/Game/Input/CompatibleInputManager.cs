namespace Vantrel.Core;

/// <summary>
/// What the player's pointing device says in this frame, in the terms of each kind of unit. Everything is at rest while the
/// game's actions are off.
/// </summary>
[FrameOrder(-1000)]
public sealed class CompatibleInputManager : IManager<CompatibleInputManager>
{
    /// <summary>At this rate a stick turns as far in a frame as its action says.</summary>
    private const float StickFramesPerSecond = 60;

    public readonly PropValue<bool> isMainGunPressed = new(false);
    public readonly PropValue<bool> isTurretLocked = new(false);
    public readonly PropValue<bool> isWeaponFire = new(false);
    public readonly PropValue<bool> isWeaponAim = new(false);

    /// <summary>Set by <see cref="InputActionManager"/>.</summary>
    public bool canMouseControl { get; set; } = true;

    public Vector2 groundMouseDelta { get; private set; }
    public Vector2 flightMouseDelta { get; private set; }
    public Vector2 armyMouseDelta { get; private set; }

    /// <summary>The wheel: zoom for what drives, throttle for what flies.</summary>
    public float groundScroll { get; private set; }
    public float flightScroll { get; private set; }

    protected override void OnFrame(float dt)
    {
        // Actions that are off are at rest.
        GameControl control = InputActionManager.Instance.gameControl;
        groundMouseDelta = canMouseControl ? LookOf(control.Ground.CameraMove) : Vector2.Zero;
        flightMouseDelta = canMouseControl ? LookOf(control.Aviation.CameraMove) : Vector2.Zero;
        armyMouseDelta = canMouseControl ? LookOf(control.Army.FPCameraMove) : Vector2.Zero;
        groundScroll = canMouseControl ? control.Ground.Zoom.Value : 0;
        flightScroll = canMouseControl ? control.Aviation.Throttle.Value : 0;
        isMainGunPressed.Set(canMouseControl && control.Ground.MainGunFire.IsPressed);
        isTurretLocked.Set(canMouseControl && control.Ground.LockTurret.IsPressed);
        isWeaponFire.Set(canMouseControl && control.Army.WeaponFire.IsPressed);
        isWeaponAim.Set(canMouseControl && control.Army.WeaponAim.IsPressed);
    }

    /// <summary>A mouse says how far to turn, a stick how fast: without this, players with more frames a second would turn faster.</summary>
    private static Vector2 LookOf(InputAction move) =>
        SceneHost.Current.Service<InputDevices>().Mouse.Delta == Vector2.Zero ? move.Vector * (GameTime.RealDelta * StickFramesPerSecond) : move.Vector;
}
