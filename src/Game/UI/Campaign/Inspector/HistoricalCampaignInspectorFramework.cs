using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Rows shared by the inspectors of the campaign editor.</summary>
/// <param name="builder">Builder of the form.</param>
/// <param name="contextMenu">The screen's context menu.</param>
/// <param name="documentProvider">Provides the campaign.</param>
public sealed class HistoricalCampaignInspectorFramework(InspectorBuilder builder, UIContextMenu contextMenu, ICampaignDocumentProvider documentProvider)
{
    private static readonly TeamManager.Team[] Teams = [TeamManager.Team.red, TeamManager.Team.blue], TeamsOrAny = [TeamManager.Team.none, .. Teams];
    private static readonly string[] TeamKeys = ["RedTeam", "BlueTeam"], TeamOrAnyKeys = ["Any", .. TeamKeys];

    public InspectorBuilder Builder => builder;

    public CampaignDocument GetDocument() => documentProvider.GetCampaignDocument();

    /// <summary>Name of an object: "None" if it no longer exists, empty for an empty ID.</summary>
    public string GetReinforcementName(string groupId) => NameOf(groupId, CampaignDocumentUtility.FindReinforcement(GetDocument(), groupId)?.data.displayName);

    /// <inheritdoc cref="GetReinforcementName"/>
    public string GetSceneObjectName(string objectId) => NameOf(objectId, CampaignDocumentUtility.FindSceneObject(GetDocument(), objectId)?.data.displayName);

    public (string Id, string Name)[] BuildReinforcementOptions() => [.. GetDocument().reinforcements.Select(static group => (group.groupId, group.data.displayName))];

    public (string Id, string Name)[] BuildSceneObjectOptions(CampaignSceneObjectType type) =>
        [.. GetDocument().sceneObjects.Where(sceneObject => sceneObject.objectType == type).Select(static sceneObject => (sceneObject.objectId, sceneObject.data.displayName))];

    /// <summary>Adds a button that opens a list of other objects of the campaign.</summary>
    /// <param name="current">Name of the current choice; empty for none.</param>
    /// <param name="options">IDs and names of the choices.</param>
    /// <param name="onPicked">Called with the chosen ID.</param>
    public void AddReferencePicker(string searchKey, string label, string current, (string Id, string Name)[] options, Action<string> onPicked)
    {
        InspectorButtonRow row = builder.AddButton(searchKey, label, current.Length > 0 ? current : LocalizationManager.Get("Select"));
        row.onClicked = () =>
        {
            contextMenu.Clear();
            if (options.Length == 0)
                contextMenu.AddHint(LocalizationManager.Get("CampaignNeedObject"));
            foreach ((string id, string name) in options)
                contextMenu.AddItem(name, () => onPicked(id));
            contextMenu.ShowBelow(row.button);
        };
    }

    /// <param name="includeAny">Also offer "Any".</param>
    public void AddTeamPicker(string searchKey, string label, TeamManager.Team current, Action<TeamManager.Team> onPicked, bool includeAny)
    {
        TeamManager.Team[] teams = includeAny ? TeamsOrAny : Teams;
        AddEnum(searchKey, label, Array.ConvertAll(includeAny ? TeamOrAnyKeys : TeamKeys, LocalizationManager.Get), Math.Max(0, Array.IndexOf(teams, current)), index => onPicked(teams[index]));
    }

    /// <summary>Adds a stepper that cycles through a few choices.</summary>
    public void AddEnum(string searchKey, string label, string[] choices, int index, Action<int> onPicked)
    {
        InspectorEnumRow row = builder.AddEnum(searchKey, label, choices, index);
        row.onPrev = () => onPicked((index + choices.Length - 1) % choices.Length);
        row.onNext = () => onPicked((index + 1) % choices.Length);
    }

    /// <param name="dragScale">See <see cref="NumberScrubControl.dragScale"/>.</param>
    /// <param name="getValue">Returns the current value, of which each field changes one component.</param>
    /// <param name="onChanged">Called with the new value, and whether the drag still continues.</param>
    /// <param name="onDragEnded">Called when a drag ends.</param>
    public InspectorVector3Row AddVector3(string searchKey, string label, float dragScale, Func<SerializeVector3> getValue, Action<SerializeVector3, bool> onChanged, Action onDragEnded)
    {
        InspectorVector3Row row = builder.AddVector3(searchKey, label, dragScale);
        SyncVector3(row, getValue());
        Bind(row.x, value => getValue() with { x = value });
        Bind(row.y, value => getValue() with { y = value });
        Bind(row.z, value => getValue() with { z = value });
        return row;

        void Bind(NumberScrubControl field, Func<float, SerializeVector3> change)
        {
            field.onEndDrag = onDragEnded;
            field.onValueChanged = (text, isDragging) =>
            {
                if (NumberScrubControl.TryRead(text, out float value))
                    onChanged(change(value), isDragging);
            };
        }
    }

    /// <summary>Shows a value in the fields.</summary>
    public static void SyncVector3(InspectorVector3Row row, SerializeVector3 value)
    {
        row.x.SetDisplayValue(value.x);
        row.y.SetDisplayValue(value.y);
        row.z.SetDisplayValue(value.z);
    }

    private static string NameOf(string id, string? name) => id.Length == 0 ? "" : name ?? LocalizationManager.Get("None");
}
