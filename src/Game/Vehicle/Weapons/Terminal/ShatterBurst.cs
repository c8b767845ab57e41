namespace Vantrel.Core;

/// <summary>Splinters that fly off behind a plate.</summary>
public struct ShatterBurst
{
    public SecondaryShatter Shatter;
    public Vector3 Point;
    public Vector3 Direction;

    /// <summary>How far the shot had come.</summary>
    public float Distance;

    /// <summary>Of the plate, in millimetres.</summary>
    public int Armor;

    /// <summary>What the shot could still have pierced.</summary>
    public int ResidualPenetration;

    /// <summary>What each splinter can pierce.</summary>
    public int Penetration;
}
