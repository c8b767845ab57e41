using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.GameMode;

// Operations on items. Each change is one undoable command.
public sealed partial class MapDIYGameMode
{
    public void DeleteItems(IReadOnlyList<DIYMapItemComponent>? items)
    {
        if (items is { Count: > 0 })
            ExecuteAsOne([.. items.Select(static item => new MapDIYDeleteItemCommand(item))]);
    }

    /// <param name="items">The originals.</param>
    /// <param name="onAllCreated">Receives all copies that could be created, once the last one is complete.</param>
    public void DuplicateItems(IReadOnlyList<DIYMapItemComponent>? items, Action<List<DIYMapItemComponent>>? onAllCreated)
    {
        if (items is not { Count: > 0 })
            return;

        if (items is [{ } only])
        {
            ExecuteCommand(new MapDIYDuplicateItemCommand(only) { OnCreated = copy => onAllCreated?.Invoke(copy is null ? [] : [copy]) });
            return;
        }

        var created = new List<DIYMapItemComponent>();
        int awaited = items.Count;
        ExecuteAsOne([.. items.Select(item => new MapDIYDuplicateItemCommand(item) { OnCreated = Take })]);

        void Take(DIYMapItemComponent? copy)
        {
            if (copy is not null)
                created.Add(copy);
            if (--awaited == 0)
                onAllCreated?.Invoke(created);
        }
    }

    /// <returns>The new item; null if it cannot be created.</returns>
    public Task<DIYMapItemComponent?> PlaceItemAsync(string itemGuid, Vector3 position, Vector3 eulerAngles, Vector3 localScale)
    {
        var created = new TaskCompletionSource<DIYMapItemComponent?>();
        ExecuteCommand(new MapDIYPlaceItemCommand(itemGuid, position, eulerAngles, localScale) { OnCreated = item => created.TrySetResult(item) });
        return created.Task;
    }

    /// <summary>Changes the given parts of an item's transform. Null leaves a part unchanged.</summary>
    public void SetItemTransform(DIYMapItemComponent item, Vector3? position, Vector3? eulerAngles, Vector3? localScale)
    {
        MapDIYTransformCommand.TransformSnapshot[] before = MapDIYTransformCommand.CaptureSnapshots([item]);
        if (position is { } place)
            item.Transform.Position = place;
        if (eulerAngles is { } angles)
            item.Transform.Rotation = Turn.Euler(angles);
        if (localScale is { } scale)
            item.Transform.LocalScale = scale;

        item.OnMoved();
        if (RecordMove([item], before))
            MapDIYTransformCommand.Notify([item]);
    }

    /// <summary>Records a move that has been made already. False if nothing has changed.</summary>
    public bool RecordMove(IReadOnlyList<DIYMapItemComponent> items, MapDIYTransformCommand.TransformSnapshot[] before)
    {
        MapDIYTransformCommand.TransformSnapshot[] after = MapDIYTransformCommand.CaptureSnapshots(items);
        if (!MapDIYTransformCommand.HasChanged(before, after))
            return false;

        ExecuteCommand(new MapDIYTransformCommand(items, before, after));
        return true;
    }

    /// <summary>Changes the values that the JSON contains. Throws <see cref="BadDataException"/> and changes nothing if it is invalid.</summary>
    public async Task SetItemPropertiesJson(DIYMapItemComponent item, string json)
    {
        // Test with a new record first, so that invalid JSON does not leave a partial change.
        item.baseData.CreateJson().Fill(json);
        item.SerializeProperty();
        var command = new MapDIYSetPropsCommand(item, RecordJson.Write(item.GetJson()));
        item.GetJson().Fill(json);
        item.ApplyJson();
        await Frame.Next();
        await Frame.Next();
        if (!item.Exists())
            return;

        command.CaptureAfter();
        ExecuteCommand(command);
        VtrEventManager.DispatchEvent(new MapWorkshopValuesChangedEvent { item = item });
    }

    public void FocusItems(IEnumerable<DIYMapItemComponent> items)
    {
        Bounds box = Bounds.Empty;
        foreach (DIYMapItemComponent item in items.Where(static item => item.Exists()))
        {
            List<MeshRenderer> renderers = item.Object.Collect<MeshRenderer>();
            box = renderers.Aggregate(box, static (all, renderer) => all.Union(renderer.Bounds));
            if (renderers.Count == 0)
                box = box.Union(Bounds.FromCenter(item.Transform.Position, Vector3.One));
        }

        CameraFocusUtil.Focus(FreeCamSystem?.CameraController, box, CameraFocusUtil.MapMinDistance, CameraFocusUtil.MapMaxDistance);
    }

    private void ExecuteAsOne(MapDIYBaseCommand[] commands)
    {
        if (commands.Length > 0)
            ExecuteCommand(commands is [var only] ? only : new MapDIYBatchCommand(commands));
    }
}
