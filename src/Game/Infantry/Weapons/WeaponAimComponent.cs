/*
 * Moves a 0-to-1 aiming factor up while the weapon's isAim flag is set and down otherwise, each
 * direction with its own duration.
 */
namespace Vantrel.Core.FPS;

public struct WeaponAimConfig
{
    public ArmyWeapon weapon;
    public float aimInDuration;
    public float aimOutDuration;
}

/// <summary>Progress of a weapon from the hip to the aiming position.</summary>
public sealed class WeaponAimComponent : GameComponent<WeaponAimConfig>
{
    private const float MinDuration = 0.001f;

    /// <summary>From 0 to 1.</summary>
    public float AimingFactor { get; private set; }

    public void OnUpdate(float dt)
    {
        // The floor avoids division by zero. With aimInDuration 0.2, a dt of 0.05 adds 0.25.
        float step = Config.weapon.isAim.Get() ? dt / MathF.Max(Config.aimInDuration, MinDuration) : -dt / MathF.Max(Config.aimOutDuration, MinDuration);
        AimingFactor = Math.Clamp(AimingFactor + step, 0, 1);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        AimingFactor = 0;
    }
}
