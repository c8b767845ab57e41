namespace Vantrel.Core;

/// <summary>Default gearboxes for vehicles without their own.</summary>
public static class GearUtil
{
    /// <summary>Ratios for gearboxes with one gear, two gears and so on.</summary>
    private static readonly float[][] Ratios =
    [
        [1],
        [2, 1],
        [2, 1.5f, 1],
        [2.86f, 1.62f, 1, 0.72f],
        [4.23f, 2.52f, 1.66f, 1.22f, 1],
        [4.35f, 2.5f, 1.66f, 1.23f, 1, 0.85f],
        [4.5f, 2.5f, 1.66f, 1.23f, 1, 0.9f, 0.8f],
        [4.6f, 2.5f, 1.86f, 1.43f, 1.23f, 1.05f, 0.9f, 0.72f]
    ];

    /// <summary>Creates gears that change at evenly spaced speeds, up to a fraction of the top speed.</summary>
    public static GearParameter.Gear[] GetInitialGears(GearParameter gearParameter, float maxSpeed)
    {
        var gears = new GearParameter.Gear[Math.Max(gearParameter.totalGears, 0)];
        float speed = Math.Clamp(gearParameter.gearShiftingThreshold, 0, 1) * maxSpeed;
        for (int i = 0; i < gears.Length; i++)
        {
            gears[i].maxRatio = gears.Length <= Ratios.Length ? Ratios[gears.Length - 1][i] : 0;
            gears[i].targetSpeedForNextGear = (int)((i + 1f) / gears.Length * speed);
        }

        return gears;
    }
}
