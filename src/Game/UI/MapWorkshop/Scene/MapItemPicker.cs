namespace Vantrel.Core.MapWorkshop;

/// <summary>Finds the item of the map under a click or a tap. Asked again for the same place, it finds the next one behind.</summary>
public sealed class MapItemPicker
{
    private const float RayMaxDistance = 5000;

    /// <summary>In pixels: a click that is no further away is for the same place.</summary>
    private const float RayCycleDistThreshold = 15;

    /// <summary>Grounds are met themselves, all else by the boxes round it.</summary>
    private const int PickLayers = 1 << SceneLayers.GizmoLayer | 1 << SceneLayers.TerrainLayer;

    /// <summary>A house has a box for each of its levels of detail.</summary>
    private readonly RayHit[] _rayHits = new RayHit[64];

    private readonly List<DIYMapItemComponent> _items = [];
    private Vector2 _lastPickPosition;

    /// <summary>What the last click has found. It may lie elsewhere now: the camera moves.</summary>
    private DIYMapItemComponent? _lastItem;

    public DIYMapItemComponent? Pick(in Ray ray, Vector2 screenPlace)
    {
        _items.Clear();

        // At a distance, the sign of an item is much larger than its box.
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
