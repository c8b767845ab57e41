using System.Text.Json.Nodes;

namespace Vantrel.Core.GameMode.MapDIY;

/// <summary>Removes an item from the map. It stays hidden, and is destroyed when the deletion can no longer be undone.</summary>
public sealed class MapDIYDeleteItemCommand(DIYMapItemComponent item) : MapDIYBaseCommand
{
    private readonly SceneObject _object = item.Object;
    private readonly List<(DIYMapFolder Folder, int Index)> _memberships = [];
    private bool _isDeleted;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        _memberships.Clear();
        foreach (DIYMapFolder folder in gameMode.Folders)
        {
            if (folder.memberRuleGuids.IndexOf(item.ruleGuid) is >= 0 and var index)
                _memberships.Add((folder, index));
        }

        gameMode.RemoveItemFromAllFolders(item.ruleGuid);
        _isDeleted = true;
        if (_object.Exists())
            _object.Active = false;
    }

    public override void OnRollExecute(MapDIYGameMode gameMode)
    {
        _isDeleted = false;
        if (_object.Exists())
            _object.Active = true;
        foreach ((DIYMapFolder folder, int index) in _memberships)
            folder.memberRuleGuids.Insert(Math.Min(index, folder.memberRuleGuids.Count), item.ruleGuid);
    }

    public override void Dispose()
    {
        if (_isDeleted && _object.Exists())
            _object.Destroy();
    }
}

/// <summary>
/// Base class of commands that add an item, whose model may load slowly. An undo hides the item and does not destroy
/// it, so that a redo of later commands still finds it. An item that is loaded only after the undo is hidden, too.
/// </summary>
public abstract class MapDIYCreateItemCommand : MapDIYBaseCommand
{
    private SceneObject? _object;
    private bool _isWanted, _isDisposed;

    /// <summary>The new item. Null until it is created, and if it cannot be created.</summary>
    public DIYMapItemComponent? CreatedItem { get; private set; }

    /// <summary>Called when the item appears, also after a redo. Called with null if it cannot be created.</summary>
    public Action<DIYMapItemComponent?>? OnCreated { get; set; }

    public override IEnumerable<DIYMapItemComponentJson> Added => Sample is { } values ? [values] : [];

    /// <summary>A record with the type and size of the new item, to check whether the map has room for it.</summary>
    protected abstract DIYMapItemComponentJson? Sample { get; }

    public override void Refuse() => OnCreated?.Invoke(null);

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        _isWanted = true;
        if (!isReDo)
        {
            DIYMapCreateUtil.AsyncCreateData(MakeRule(), isRuntimeMode: false, OnItemCreated);
        }
        else if (_object.Exists())
        {
            _object.Active = true;
            OnCreated?.Invoke(CreatedItem);
        }
    }

    public override void OnRollExecute(MapDIYGameMode gameMode)
    {
        _isWanted = false;
        if (_object.Exists())
            _object.Active = false;
    }

    public override void Dispose()
    {
        _isDisposed = true;
        if (!_isWanted && _object.Exists())
            _object.Destroy();
    }

    /// <summary>Creates the design's rule for the item.</summary>
    protected abstract DIYMapUserDefined.Rule MakeRule();

    private void OnItemCreated(SceneObject? created)
    {
        (_object, CreatedItem) = (created, created?.Get<DIYMapItemComponent>());
        if (created.Exists() && !_isWanted)
        {
            created.Active = false;
            if (_isDisposed)
                created.Destroy();
            return;
        }

        OnCreated?.Invoke(created.Exists() ? CreatedItem : null);
    }
}

public sealed class MapDIYPlaceItemCommand : MapDIYCreateItemCommand
{
    private readonly string _itemGuid;
    private readonly Func<DIYMapUserDefined.Rule> _makeRule;

    /// <summary>Places an item at a point on a ray.</summary>
    public MapDIYPlaceItemCommand(string itemGuid, Vector3 rayOrigin, Vector3 rayDirection) =>
        (_itemGuid, _makeRule) = (itemGuid, () => DIYMapCreateUtil.CreateRule(itemGuid, DIYMapCreateUtil.CalcPlacePosition(rayOrigin, rayDirection), Vector3.Zero, Vector3.One));

    public MapDIYPlaceItemCommand(string itemGuid, Vector3 position) : this(itemGuid, position, Vector3.Zero, Vector3.One) { }

    public MapDIYPlaceItemCommand(string itemGuid, Vector3 position, Vector3 eulerAngles, Vector3 localScale) =>
        (_itemGuid, _makeRule) = (itemGuid, () => DIYMapCreateUtil.CreateRule(itemGuid, position, eulerAngles, localScale));

    protected override DIYMapItemComponentJson? Sample => DIYMapDataManager.Instance.GetData(_itemGuid)?.CreateJson();

    protected override DIYMapUserDefined.Rule MakeRule() => _makeRule();
}

/// <summary>Duplicates an item, in exactly the same position.</summary>
public sealed class MapDIYDuplicateItemCommand(DIYMapItemComponent sourceItem) : MapDIYCreateItemCommand
{
    protected override DIYMapItemComponentJson Sample
    {
        get
        {
            sourceItem.SerializeProperty();
            return sourceItem.GetJson();
        }
    }

    protected override DIYMapUserDefined.Rule MakeRule() =>
        new() { ruleGuid = Guid.NewGuid().ToString("n"), itemGuid = sourceItem.GetItemGuid(), itemJson = RecordJson.Write(Sample) };
}

/// <summary>
/// A change of values that is made before the command is executed. Undo keeps later changes to other values.
/// </summary>
public sealed class MapDIYSetPropsCommand(DIYMapItemComponent item, string beforeJson) : MapDIYBaseCommand
{
    private string _afterJson = "";

    public void CaptureAfter()
    {
        if (!item.Exists())
            return;

        item.SerializeProperty();
        _afterJson = RecordJson.Write(item.GetJson());
    }

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(beforeJson, _afterJson);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode) => Apply(_afterJson, beforeJson);

    private void Apply(string from, string to)
    {
        if (!item.Exists() || _afterJson.Length == 0)
            return;

        item.SerializeProperty();
        JsonNode now = JsonNode.Parse(RecordJson.Write(item.GetJson()))!;
        item.GetJson().Fill(JsonThreeWayMerge.Merge(now, JsonNode.Parse(from), JsonNode.Parse(to))!.ToJsonString());
        item.ApplyJson();
        VtrEventManager.DispatchEvent(new MapWorkshopValuesChangedEvent { item = item });
    }
}

/// <summary>A change of a terrain's heights, made before the command is executed. Stores only these heights: a long history has thousands of strokes.</summary>
public sealed class MapDIYTerrainBrushCommand(DIYMapTerrainItemComponent terrain, float[] beforeHeights) : MapDIYBaseCommand
{
    /// <summary>All heights before the change; released after it.</summary>
    private float[] _before = beforeHeights;
    private (int Corner, float Before, float After)[] _changes = [];

    public void CaptureAfterState()
    {
        float[] after = terrain.CaptureVertexHeights();
        _changes = [.. _before.Zip(after).Index().Where(static corner => corner.Item.First != corner.Item.Second).Select(static corner => (corner.Index, corner.Item.First, corner.Item.Second))];
        _before = [];
    }

    public bool HasChanged() => _changes.Length > 0;

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(static change => change.After);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode) => Apply(static change => change.Before);

    private void Apply(Func<(int Corner, float Before, float After), float> choose)
    {
        if (!terrain.Exists())
            return;

        float[] heights = terrain.CaptureVertexHeights();
        foreach ((int Corner, float Before, float After) change in _changes)
            heights[change.Corner] = choose(change);
        terrain.ApplyVertexHeights(heights);
        terrain.UpdateMesh(isColliderUpdate: true);
    }
}

/// <summary>A move, rotation or scaling of items that was made already.</summary>
public sealed class MapDIYTransformCommand(IReadOnlyList<DIYMapItemComponent> items, MapDIYTransformCommand.TransformSnapshot[] before, MapDIYTransformCommand.TransformSnapshot[] after)
    : MapDIYBaseCommand
{
    private const float Same = 1e-10f;

    public static TransformSnapshot CaptureSnapshot(Transform transform) => new(transform.Position, Turn.Angles(transform.Rotation), transform.LocalScale);

    public static TransformSnapshot[] CaptureSnapshots(IEnumerable<DIYMapItemComponent> items) =>
        [.. items.Select(static item => item.Exists() ? CaptureSnapshot(item.Transform) : default)];

    public static bool HasChanged(TransformSnapshot[] a, TransformSnapshot[] b) => a.Length != b.Length || a.Zip(b).Any(static pair =>
        Differ(pair.First.position, pair.Second.position) || Differ(pair.First.eulerAngles, pair.Second.eulerAngles) || Differ(pair.First.localScale, pair.Second.localScale));

    public override void OnExecute(MapDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(after);
    }

    public override void OnRollExecute(MapDIYGameMode gameMode) => Apply(before);

    /// <summary>Notifies the items, and then the panels that show their transform. Call it after each move, also during a drag.</summary>
    internal static void Notify(IReadOnlyList<DIYMapItemComponent> items)
    {
        foreach (DIYMapItemComponent item in items)
        {
            if (item.Exists())
                item.OnMoved();
        }

        if (items.Count == 0)
            return;

        MapWorkshopTransformChangedEvent change = RecyclableVtrEvent.Get<MapWorkshopTransformChangedEvent>();
        change.item = items[0];
        VtrEventManager.DispatchEvent(change);
    }

    private static bool Differ(Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) >= Same;

    private void Apply(TransformSnapshot[] snapshots)
    {
        foreach ((DIYMapItemComponent item, TransformSnapshot snapshot) in items.Zip(snapshots))
        {
            if (!item.Exists())
                continue;

            item.Transform.SetPose(snapshot.position, Turn.Euler(snapshot.eulerAngles));
            item.Transform.LocalScale = snapshot.localScale;
        }

        Notify(items);
    }

    /// <param name="position">Position in the world.</param>
    /// <param name="eulerAngles">Rotation in the world, in degrees.</param>
    /// <param name="localScale">Scale of the item itself.</param>
    public readonly record struct TransformSnapshot(Vector3 position, Vector3 eulerAngles, Vector3 localScale);
}
