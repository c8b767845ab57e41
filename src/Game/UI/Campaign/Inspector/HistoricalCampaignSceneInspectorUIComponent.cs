/*
 * Builds the inspector rows of one scene object and writes their values back to its data. Text,
 * toggle, team and shape changes go through Edit as complete steps. Transform and radius changes
 * go through Drag, which applies each value at once but keeps one pending command until
 * CommitPendingEdit hands it to the context. BuildSceneObject has to run before SyncTransformRows,
 * which reads the object and rows that it stored.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Inspector rows of a scene object. Each drag is one undo step.</summary>
public sealed class HistoricalCampaignSceneInspectorUIComponent : HistoricalCampaignInspectorModule
{
    private const float MinRadius = 1, MaxRadius = 150;

    /// <summary>Change of a position or size, in metres, for a drag over the window's whole width.</summary>
    private const float MapDragScale = 200;

    private CampaignSceneObjectDefinition _sceneObject = null!;
    /// <summary>
    /// A row stays null when the object's type doesn't offer it, and SyncTransformRows skips it.
    /// </summary>
    private InspectorVector3Row? _positionRow, _rotationRow, _scaleRow;

    /// <summary>Undo step of the current drag.</summary>
    private CampaignSceneObjectEditCommand? _pendingEditCommand;

    public void BuildSceneObject(CampaignSceneObjectDefinition sceneObject)
    {
        _sceneObject = sceneObject;
        // The module is reused for different objects, so the previous object's command and rows
        // must not be reachable from the new rows' handlers.
        _pendingEditCommand = null;
        (_positionRow, _rotationRow, _scaleRow) = (null, null, null);

        Inspector.BeginSection(HistoricalCampaignDisplayNameUtility.GetSceneObjectName(sceneObject.objectType));
        Inspector.AddText("name", LocalizationManager.Get("name"), sceneObject.data.displayName).onChanged = text => Edit(() => sceneObject.data.displayName = text);
        Inspector.AddToggle("enabled", LocalizationManager.Get("On"), sceneObject.data.enabled).onChanged = isOn => Edit(() => sceneObject.data.enabled = isOn);
        AddOwnRows();
        Inspector.AddAction(LocalizationManager.Get("Delete"), () => Context.RemoveSceneObject(sceneObject), danger: true);

        Inspector.BeginSection(LocalizationManager.Get("Transform"));
        _positionRow = AddVector("position", "Position", () => sceneObject.data.position, value => sceneObject.data.position = value);
        // The rows depend on the type: an objective point gets just a position, a spawn zone
        // position and rotation, and a trigger area position, rotation and scale.
        if (sceneObject.objectType != CampaignSceneObjectType.ObjectivePoint)
            _rotationRow = AddVector("rotation", "Rotation", () => sceneObject.data.eulerAngles, value => sceneObject.data.eulerAngles = value, InspectorBuilder.AngleDragScale);
        if (sceneObject.objectType == CampaignSceneObjectType.TriggerArea)
            _scaleRow = AddVector("scale", "Scale", () => sceneObject.data.scale, value => sceneObject.data.scale = CampaignDocumentUtility.ClampAreaSize(value.ToVector3()));
    }

    /// <summary>Updates the transform's rows without rebuilding them.</summary>
    public void SyncTransformRows()
    {
        // Values are pushed from the object's data into the existing rows, so a transform changed
        // elsewhere shows up while the controls stay in place.
        Sync(_positionRow, _sceneObject.data.position);
        Sync(_rotationRow, _sceneObject.data.eulerAngles);
        Sync(_scaleRow, _sceneObject.data.scale);

        static void Sync(InspectorVector3Row? row, SerializeVector3 value)
        {
            if (row is not null)
                HistoricalCampaignInspectorFramework.SyncVector3(row, value);
        }
    }

    private void AddOwnRows()
    {
        CampaignSceneObjectDefinition sceneObject = _sceneObject;
        switch (sceneObject.objectType)
        {
            case CampaignSceneObjectType.SpawnZone:
                Framework.AddTeamPicker("object team", LocalizationManager.Get("Team"), sceneObject.data.ownerTeam, team => Edit(() => sceneObject.data.ownerTeam = team), includeAny: true);
                break;
            case CampaignSceneObjectType.ObjectivePoint:
                InspectorSliderRow radius = Inspector.AddSlider("station radius", LocalizationManager.Get("radius"), sceneObject.data.radius, MinRadius, MaxRadius, whole: false);
                // The slider reports each value as part of a drag, so the radius is only previewed
                // here and the step is committed by onDragEnded. A value below MinRadius is raised
                // to it: 0.4 is stored as 1.
                radius.onChanged = value => Drag(() => sceneObject.data.radius = MathF.Max(value, MinRadius), isDragging: true);
                radius.onDragEnded = CommitPendingEdit;
                break;
            case CampaignSceneObjectType.TriggerArea:
                // The chosen index is cast directly to CampaignAreaShape, so the names must be in
                // the order of the enum's numeric values, starting at 0.
                Framework.AddEnum("area shape", LocalizationManager.Get("Shape"), HistoricalCampaignDisplayNameUtility.GetAreaShapeNames(), (int)sceneObject.data.areaShape, index => Edit(() => sceneObject.data.areaShape = (CampaignAreaShape)index));
                break;
        }
    }

    /// <summary>
    /// The getter and setter are delegates, so the row works on the object's current data. Values
    /// arrive with a drag flag, and the end of a drag commits separately through CommitPendingEdit.
    /// </summary>
    private InspectorVector3Row AddVector(string searchKey, string labelKey, Func<SerializeVector3> get, Action<SerializeVector3> set, float dragScale = MapDragScale) =>
        Framework.AddVector3(searchKey, LocalizationManager.Get(labelKey), dragScale, get, (value, isDragging) => Drag(() => set(value), isDragging), CommitPendingEdit);

    private void Edit(Action change) => Edit(new CampaignSceneObjectEditCommand(_sceneObject), change);

    private void Drag(Action change, bool isDragging)
    {
        // Must come before the change, so that the command is constructed while the object still
        // has its old values. Later values of the same drag find the command already set: moving x
        // from 0 to 5 in ten steps creates one command and repaints ten times.
        _pendingEditCommand ??= new CampaignSceneObjectEditCommand(_sceneObject);
        change();
        if (isDragging)
            Context.NotifyDocumentRepainted();
        else
            CommitPendingEdit();
    }

    private void CommitPendingEdit()
    {
        // Nothing is pending when a final value has already been committed by Drag and the end of
        // the drag is reported as well, so the second call does nothing.
        if (_pendingEditCommand is not { } command)
            return;

        _pendingEditCommand = null;
        Context.Commit(command);
    }
}
