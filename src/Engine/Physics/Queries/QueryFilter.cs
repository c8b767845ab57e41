namespace Vantrel.Engine;

/// <summary>Decides which colliders a query tests.</summary>
internal readonly struct QueryFilter(in QueryParameters query, bool hitsTriggersByDefault)
{
    private readonly int _layers = query.LayerMask;
    private readonly int _ignoredBody = query.IgnoredBody;
    private readonly bool _hitsTriggers = query.Triggers == TriggerMode.Hit || query.Triggers == TriggerMode.Default && hitsTriggersByDefault;

    /// <summary>
    /// Whether the query might hit a collider of the part. Skips whole parts early, such as the hit boxes of soldiers, which do not stop
    /// characters.
    /// </summary>
    public bool Accepts(MovingPart part) => (_ignoredBody == 0 || part.BodyId != _ignoredBody) && (_layers & part.Layers) != 0;

    public bool Accepts(Collider collider)
    {
        // Test the body before the layer, since this check reads only the collider itself.
        if (!collider.IsOn || _ignoredBody != 0 && collider.BodyId == _ignoredBody)
            return false;
        return (_layers >> collider.Object.Layer & 1) != 0 && (_hitsTriggers || !collider.IsTrigger);
    }
}
