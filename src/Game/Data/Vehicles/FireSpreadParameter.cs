namespace Vantrel.Core;

/// <summary>How the aim of a gun widens when the vehicle moves or fires, and how fast it settles.</summary>
public struct FireSpreadParameter
{
    public float dispersion;

    /// <summary>Seconds in which the spread falls to a third.</summary>
    public float aimTime;
    public float moveSpreadCoff;
    public float traverseSpreadCoff;
    public float gunSpreadCoff;
    public float afterFiredCoff;

    /// <summary>The spread of a damaged gun is so many times wider.</summary>
    public float damagedCoff;
}
