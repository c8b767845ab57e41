namespace Vantrel.Core.Data;

/// <summary>A guided missile with a penetrating or explosive warhead.</summary>
public interface IGuidedBulletProperty
{
    GuidedBulletValues Guidance { get; }
}

/// <summary>How a missile flies and is guided.</summary>
public readonly record struct GuidedBulletValues(
    FloatClampToggleableProperty DisturbRange, FloatClampToggleableProperty MaxRotateDegree, ToggleProperty IsAutoGuided,
    FloatClampToggleableProperty FuelDuration, FloatClampToggleableProperty Acceleration, FloatClampToggleableProperty Deceleration, ToggleProperty IsTv)
{
    public void SetRanges()
    {
        DisturbRange.SetRange(0, 20);
        MaxRotateDegree.SetRange(0, 90);
        FuelDuration.SetRange(1, 30);
        Acceleration.SetRange(10, 1000);
        Deceleration.SetRange(10, 1000);
    }
}
