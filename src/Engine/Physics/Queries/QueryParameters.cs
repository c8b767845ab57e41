namespace Vantrel.Engine;

public enum TriggerMode
{
    /// <summary>Triggers are hit if <see cref="Physics.QueriesHitTriggers"/> is on.</summary>
    Default,
    Ignore,
    Hit
}

/// <summary>What a query looks for. A layer mask converts to it, with the defaults of <see cref="Physics"/>.</summary>
public struct QueryParameters
{
    public int LayerMask;

    /// <summary>Whether every face of a collider is reported, not only the nearest.</summary>
    public bool HitMultipleFaces;

    /// <summary>Whether faces seen from behind are reported, too.</summary>
    public bool HitBackFaces;

    public TriggerMode Triggers;

    /// <summary>The id of a body whose colliders are passed over: a wheel does not stand on its own hull. 0 for none.</summary>
    internal int IgnoredBody;

    public static implicit operator QueryParameters(int layerMask) => new() { LayerMask = layerMask, HitBackFaces = Physics.QueriesHitBackFaces };
}
