namespace Vantrel.Core;

/// <summary>The part from which the angle of the range setting is measured: the gun or the recoiling barrel.</summary>
public enum FFPointAlignType { Gun = 0, Dym = 1 }

/// <summary>How far and how fast a turret and its gun can be laid. Angles in degrees.</summary>
[LuaApi]
public sealed class TurretParameter
{
    public bool isNonSymmetricTurret;

    /// <summary>Limit to each side, if both are equal.</summary>
    public float maxTurretAngle;

    /// <summary>Limit to the right, if the sides differ.</summary>
    public float maxTurretPositiveAngle;

    /// <summary>Limit to the left as a negative angle, if the sides differ.</summary>
    public float maxTurretNegativeAngle;
    public FFPointAlignType ffPointAlignType;
    public float UpMaxDegree;
    public float DownMaxDegree;
    public float turretDegreesPerSecond;
    public float gunDegreesPerSecond;

    /// <summary>Direction of the turret at rest.</summary>
    public float offset;
    public bool isVerticalStabilizer;
    public float verticalStabilizerSpeed;
    public float verticalStabilizerElevationAngle;
    public float verticalStabilizerDepressionAngle;
    public bool isHorizontalStabilizer;
    public float horizontalStabilizerSpeed;
    public float horizontalStabilizerAngle;
    public TurretActionData? actionData;
    public bool isEnableTurretSound;
    public TurretSndxSoundData? overrideTurretSound;

    /// <summary>
    /// Whether <see cref="nonSymmetricOverrideRanges"/> are used instead of <see cref="overrideRanges"/>. In these directions the gun has
    /// other limits, as above the engine deck.
    /// </summary>
    public bool isNonSymmetricOverrideRanges;
    public SymmetricRange[] overrideRanges = [];
    public NonSymmetricRange[] nonSymmetricOverrideRanges = [];
    public ModuleData moduleData;
    public InstanceLuaBehaviorConfig[] vehicleLuaBehaviors = [];

    public TurretParameter Clone() => (TurretParameter)MemberwiseClone();

    public float GetMaxTurretPositiveAngle() => isNonSymmetricTurret ? maxTurretPositiveAngle : maxTurretAngle;

    public float GetMaxTurretNegativeAngle() => isNonSymmetricTurret ? maxTurretNegativeAngle : -maxTurretAngle;

    public int GetOverrideRangeLength() => isNonSymmetricOverrideRanges ? nonSymmetricOverrideRanges.Length : overrideRanges.Length;

    public Range GetOverrideRange(int index) => isNonSymmetricOverrideRanges ? nonSymmetricOverrideRanges[index].ToRange() : overrideRanges[index].ToRange();

    /// <summary>Limits of the gun in a sector that is the same on both sides, from 0 to 180 degrees.</summary>
    public struct SymmetricRange
    {
        public float rangeBegin;
        public float rangeEnd;
        public float elevateDegree;
        public float depressDegree;

        public readonly Range ToRange() =>
            new() { rangeBegin = rangeBegin, rangeEnd = rangeEnd, elevateDegree = elevateDegree, depressDegree = depressDegree };
    }

    /// <summary>Limits of the gun in one sector, from -180 to 180 degrees.</summary>
    public struct NonSymmetricRange
    {
        public float rangeBegin;
        public float rangeEnd;
        public float elevateDegree;
        public float depressDegree;

        public readonly Range ToRange() =>
            new() { rangeBegin = rangeBegin, rangeEnd = rangeEnd, elevateDegree = elevateDegree, depressDegree = depressDegree };
    }

    public struct Range
    {
        public float rangeBegin;
        public float rangeEnd;
        public float elevateDegree;
        public float depressDegree;
    }

    /// <summary>Other speeds for battles in which modules take damage.</summary>
    public struct ModuleData
    {
        public bool hasOverride;
        public float turretDegreesPerSecond;
        public float gunDegreesPerSecond;
    }
}
