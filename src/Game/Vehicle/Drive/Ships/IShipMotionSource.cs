namespace Vantrel.Core;

/// <summary>A hull as its spray and its wake see it.</summary>
public interface IShipMotionSource
{
    Transform Transform { get; }

    /// <summary>False while a vehicle that can swim drives on land.</summary>
    bool Afloat { get; }

    /// <summary>Negative astern.</summary>
    float Knots { get; }
    float MaxKnots { get; }

    /// <summary>The share of the highest revolutions, ahead or astern.</summary>
    float RpmRatio { get; }
}
