namespace Vantrel.Core;

/// <summary>Motion of a hull, for its spray and its wake.</summary>
public interface IShipMotionSource
{
    Transform Transform { get; }

    /// <summary>False while an amphibious vehicle drives on land.</summary>
    bool Afloat { get; }

    /// <summary>Speed in knots; negative while the ship moves astern.</summary>
    float Knots { get; }
    float MaxKnots { get; }

    /// <summary>Fraction of the maximum revolutions, ahead or astern.</summary>
    float RpmRatio { get; }
}
