namespace Vantrel.Core;

/// <summary>A burst of splinters from a penetrated plate or module.</summary>
public struct ShatterBurst
{
    public SecondaryShatter Shatter;
    public Vector3 Point;
    public Vector3 Direction;

    /// <summary>Distance that the shot had travelled since the hit.</summary>
    public float Distance;

    /// <summary>Thickness of the plate in millimetres.</summary>
    public int Armor;

    /// <summary>Penetration of the shot behind the plate.</summary>
    public int ResidualPenetration;

    /// <summary>Penetration of each splinter.</summary>
    public int Penetration;
}
