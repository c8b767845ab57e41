namespace Vantrel.Core.MapWorkshop;

/// <summary>Finds the map item under a click or tap. Another call for the same point returns the next item there.</summary>
public sealed class MapItemPicker
{
    private const float RayMaxDistance = 5000;

    /// <summary>In pixels. A click within this distance of the last click counts as a click on the same point.</summary>
    private const float RayCycleDistThreshold = 15;

    /// <summary>Layers of the colliders that a click can hit: the terrain's own, and the pick colliders of all other items.</summary>
    private const int PickLayers = 1 << SceneLayers.GizmoLayer | 1 << SceneLayers.TerrainLayer;

    /// <summary>Buffer for the hits of one click. Large enough for buildings, which have a collider for each LOD.</summary>
    private readonly RayHit[] _rayHits = new RayHit[64];

    private readonly List<DIYMapItemComponent> _items = [];
    private Vector2 _lastPickPosition;

    /// <summary>Result of the last call. The item itself is stored, not its index among the hits, which changes when the camera moves.</summary>
    private DIYMapItemComponent? _lastItem;

    public DIYMapItemComponent? Pick(in Ray ray, Vector2 screenPlace)
    {
        _items.Clear();

        // Check icons first: at a distance, an item's icon is much larger than its collider.
        foreach (ISceneItemUI sign in SceneItemUISystem.Instance.At(screenPlace))
        {
            if ((sign as SceneComponent)?.Object.Get<DIYMapItemComponent>() is { } item)
                _items.Add(item);
        }

        int count = ScenePickUtil.Raycast(ray, _rayHits, RayMaxDistance, PickLayers, "Map workshop");
        foreach (ref readonly RayHit hit in _rayHits.AsSpan(0, count))
        {
            if (hit.Collider?.Object.Get<DIYMapComponentViewData>()?.itemComponent is { } item && !_items.Contains(item))
                _items.Add(item);
        }

        int next = _lastItem is not null && Vector2.Distance(screenPlace, _lastPickPosition) < RayCycleDistThreshold ? _items.IndexOf(_lastItem) + 1 : 0;
        _lastPickPosition = screenPlace;
        return _lastItem = _items.Count == 0 ? null : _items[next % _items.Count];
    }
}
