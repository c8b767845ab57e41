namespace Vantrel.Core.FPS;

/// <summary>Shared state of a soldier, by which movement, weapons, camera and crosshair communicate.</summary>
public sealed class ArmyPlayerData : SceneComponent
{
    public PropValue<bool> IsGrounded { get; } = new(true);

    /// <summary>Factor on walking, running and crouching speed.</summary>
    public PropValue<float> MovementSpeedFactor { get; } = new(1);

    /// <summary>Progress of the soldier's present stride, from 0 to 1.</summary>
    public PropValue<float> MoveCycle { get; } = new();

    /// <summary>Movement input to the right and forwards, relative to <see cref="CameraYaw"/>.</summary>
    public PropValue<Vector2> MoveInput { get; } = new();

    /// <summary>Look input of the player, in degrees.</summary>
    public PropValue<Vector2> LookInput { get; } = new();
    public PropValue<WeaponData?> CurrentWeapon { get; } = new();
    public PropValue<Vector3> Velocity { get; } = new();
    public PropValue<float> CameraYaw { get; } = new();

    /// <summary>Executed with every shot, also within a burst.</summary>
    public ArmyAttempt UseContinuously { get; } = new();

    public ArmyActivity Walk { get; } = new();
    public ArmyActivity Run { get; } = new();
    public ArmyActivity Crouch { get; } = new();
    public ArmyActivity Jump { get; } = new();
    public ArmyActivity Slide { get; } = new();
    public ArmyActivity Aim { get; } = new();
    public ArmyActivity Reload { get; } = new();
    public ArmyActivity Fire { get; } = new();

    /// <summary>Whether the player wants to aim, also while a reload prevents it.</summary>
    public bool IsAimIntentHeld { get; set; }

    /// <summary>If false, the soldier neither walks, turns nor fires.</summary>
    public bool CanControl { get; set; } = true;
}
