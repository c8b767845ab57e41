using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>The rows of a place on the map. A drag is one step of the history, however far it goes.</summary>
public sealed class HistoricalCampaignSceneInspectorUIComponent : HistoricalCampaignInspectorModule
{
    private const float LeastRadius = 1, MostRadius = 150;

    /// <summary>In metres: how far a drag over the whole screen goes on a map.</summary>
    private const float MapPace = 200;

    private CampaignSceneObjectDefinition _place = null!;
    private InspectorVector3Row? _positionRow, _rotationRow, _scaleRow;

    /// <summary>Of the drag that goes on.</summary>
    private CampaignSceneObjectEditCommand? _pendingEditCommand;

    public void BuildSceneObject(CampaignSceneObjectDefinition place)
    {
        _place = place;
        _pendingEditCommand = null;
        (_positionRow, _rotationRow, _scaleRow) = (null, null, null);

        Inspector.BeginSection(HistoricalCampaignDisplayNameUtility.GetSceneObjectName(place.objectType));
        Inspector.AddText("name", LocalizationManager.Get("name"), place.data.displayName).onChanged = text => Edit(() => place.data.displayName = text);
        Inspector.AddToggle("enabled", LocalizationManager.Get("On"), place.data.enabled).onChanged = isOn => Edit(() => place.data.enabled = isOn);
        AddOwnRows();
        Inspector.AddAction(LocalizationManager.Get("Delete"), () => Context.RemoveSceneObject(place), danger: true);

        Inspector.BeginSection(LocalizationManager.Get("Transform"));
        _positionRow = AddVector("position", "Position", () => place.data.position, value => place.data.position = value);
        if (place.objectType != CampaignSceneObjectType.ObjectivePoint)
            _rotationRow = AddVector("rotation", "Rotation", () => place.data.eulerAngles, value => place.data.eulerAngles = value, InspectorBuilder.AnglePace);
        if (place.objectType == CampaignSceneObjectType.TriggerArea)
            _scaleRow = AddVector("scale", "Scale", () => place.data.scale, value => place.data.scale = CampaignDocumentUtility.ClampAreaSize(value.ToVector3()));
    }

    /// <summary>Shows what has moved without building the rows anew.</summary>
    public void SyncTransformRows()
    {
        Sync(_positionRow, _place.data.position);
        Sync(_rotationRow, _place.data.eulerAngles);
        Sync(_scaleRow, _place.data.scale);

        static void Sync(InspectorVector3Row? row, SerializeVector3 value)
        {
            if (row is not null)
                HistoricalCampaignInspectorFramework.SyncVector3(row, value);
        }
    }

    private void AddOwnRows()
    {
        CampaignSceneObjectDefinition place = _place;
        switch (place.objectType)
        {
            case CampaignSceneObjectType.SpawnZone:
                Framework.AddTeamPicker("object team", LocalizationManager.Get("Team"), place.data.ownerTeam, team => Edit(() => place.data.ownerTeam = team), includeAny: true);
                break;
            case CampaignSceneObjectType.ObjectivePoint:
                InspectorSliderRow radius = Inspector.AddSlider("station radius", LocalizationManager.Get("radius"), place.data.radius, LeastRadius, MostRadius, whole: false);
                radius.onChanged = value => Drag(() => place.data.radius = MathF.Max(value, LeastRadius), isDragging: true);
                radius.onDragEnded = CommitPendingEdit;
                break;
            case CampaignSceneObjectType.TriggerArea:
                Framework.AddEnum("area shape", LocalizationManager.Get("Shape"), HistoricalCampaignDisplayNameUtility.GetAreaShapeNames(), (int)place.data.areaShape, index => Edit(() => place.data.areaShape = (CampaignAreaShape)index));
                break;
        }
    }

    private InspectorVector3Row AddVector(string searchKey, string labelKey, Func<SerializeVector3> get, Action<SerializeVector3> set, float pace = MapPace) =>
        Framework.AddVector3(searchKey, LocalizationManager.Get(labelKey), pace, get, (value, isDragging) => Drag(() => set(value), isDragging), CommitPendingEdit);

    private void Edit(Action change) => Edit(new CampaignSceneObjectEditCommand(_place), change);

    private void Drag(Action change, bool isDragging)
    {
        _pendingEditCommand ??= new CampaignSceneObjectEditCommand(_place);
        change();
        if (isDragging)
            Context.NotifyDocumentRepainted();
        else
            CommitPendingEdit();
    }

    private void CommitPendingEdit()
    {
        if (_pendingEditCommand is not { } command)
            return;

        _pendingEditCommand = null;
        Context.Commit(command);
    }
}
