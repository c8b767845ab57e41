namespace Vantrel.Core.FPS;

/// <summary>
/// How a weapon lies in the hands, and the names of its points. The values for the right arm and the weapon are canonical
/// (<see cref="HumanoidBoneFrame"/>), those for the left arm are in the weapon's axes. A weapon's data hold the difference from
/// <see cref="BaseConfig"/>.
/// </summary>
public sealed class ArmyWeaponSlotConfig
{
    /// <summary>Rotation of every weapon below its pivot: the muzzle in the direction of the fingers, the sights towards the thumb.</summary>
    public static readonly Vector3 WeaponLocalRotation = new(0, 90, 90);

    public static readonly ArmyWeaponSlotConfig BaseConfig = new()
    {
        leftHandTargetOffset = new Vector3(-0.04623f, -0.00006f, 0.08631f),
        leftHandTargetEuler = new Vector3(350.97f, 319.49f, 172.18f),
        leftElbowHintOffset = new Vector3(-2.02f, -0.035f, -0.6f)
    };

    public Vector3 rightHandTargetOffset, rightHandTargetEuler, rightElbowHintOffset;
    public Vector3 leftHandTargetOffset, leftHandTargetEuler, leftElbowHintOffset;
    public Vector3 weaponPositionOffset;
    public string muzzleFlashPath = "FFPoint", fireEffectPath = "FireEffect", shellEjectPath = "ShellEject", magazinePath = "Magazine";

    public static ArmyWeaponSlotConfig Resolve(ArmyWeaponSlotConfig? delta) => (delta ?? new ArmyWeaponSlotConfig()).WithBase(1);

    public static ArmyWeaponSlotConfig ExtractDelta(ArmyWeaponSlotConfig resolved) => resolved.WithBase(-1);

    private ArmyWeaponSlotConfig WithBase(float times)
    {
        var sum = (ArmyWeaponSlotConfig)MemberwiseClone();
        sum.rightHandTargetOffset += BaseConfig.rightHandTargetOffset * times;
        sum.rightHandTargetEuler += BaseConfig.rightHandTargetEuler * times;
        sum.rightElbowHintOffset += BaseConfig.rightElbowHintOffset * times;
        sum.leftHandTargetOffset += BaseConfig.leftHandTargetOffset * times;
        sum.leftHandTargetEuler += BaseConfig.leftHandTargetEuler * times;
        sum.leftElbowHintOffset += BaseConfig.leftElbowHintOffset * times;
        sum.weaponPositionOffset += BaseConfig.weaponPositionOffset * times;
        return sum;
    }
}

/// <summary>The values of a <see cref="ArmyWeaponSlotConfig"/> that can be tuned, as they were at one moment.</summary>
public struct ArmyWeaponSlotSnapshot
{
    private const float SameWithinSquared = 1e-10f;

    public Vector3 rightHandTargetOffset, rightHandTargetEuler, rightElbowHintOffset;
    public Vector3 leftHandTargetOffset, leftHandTargetEuler, leftElbowHintOffset;
    public Vector3 weaponPositionOffset;

    public readonly bool IsFinite => Array.TrueForAll(Values, static value => float.IsFinite(value.LengthSquared()));

    private readonly Vector3[] Values =>
        [rightHandTargetOffset, rightHandTargetEuler, rightElbowHintOffset, leftHandTargetOffset, leftHandTargetEuler, leftElbowHintOffset, weaponPositionOffset];

    public static ArmyWeaponSlotSnapshot Capture(ArmyWeaponSlotConfig config) => new()
    {
        rightHandTargetOffset = config.rightHandTargetOffset,
        rightHandTargetEuler = config.rightHandTargetEuler,
        rightElbowHintOffset = config.rightElbowHintOffset,
        leftHandTargetOffset = config.leftHandTargetOffset,
        leftHandTargetEuler = config.leftHandTargetEuler,
        leftElbowHintOffset = config.leftElbowHintOffset,
        weaponPositionOffset = config.weaponPositionOffset
    };

    public readonly void ApplyTo(ArmyWeaponSlotConfig config)
    {
        (config.rightHandTargetOffset, config.rightHandTargetEuler, config.rightElbowHintOffset) = (rightHandTargetOffset, rightHandTargetEuler, rightElbowHintOffset);
        (config.leftHandTargetOffset, config.leftHandTargetEuler, config.leftElbowHintOffset) = (leftHandTargetOffset, leftHandTargetEuler, leftElbowHintOffset);
        config.weaponPositionOffset = weaponPositionOffset;
    }

    /// <summary>Whether all values are equal but for rounding.</summary>
    public readonly bool Equals(ArmyWeaponSlotSnapshot other) => Values.Zip(other.Values, Vector3.DistanceSquared).All(static apart => apart < SameWithinSquared);
}
