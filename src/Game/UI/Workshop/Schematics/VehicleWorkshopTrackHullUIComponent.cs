/*
 * Filters the running gear's values in the inspector and keeps a schematic of the gear bound to
 * the picked rule. The filter buttons change _category and _isModifiedOnly and then refresh the
 * inspector; RefreshPickedRule marks the buttons accordingly, and TryDrawFields applies the
 * filters to the rows. TryDrawFields also records the control of each section title it draws,
 * which ShowSection needs to scroll to a part double-clicked in the schematic. OnActivate has to
 * run before the methods that use the schematic, as it creates it.
 */
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using Vector = Avalonia.Vector;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Schematic of running gear, and filters for its many values.</summary>
public sealed class VehicleWorkshopTrackHullUIComponent : VehicleWorkshopUIComponent, IInspectorFeatureModule
{
    /// <summary>
    /// All has two meanings: as a choice it turns the filter off, and as the category of a value it
    /// lets the value pass every choice.
    /// </summary>
    private enum ETrackCategory
    {
        All = 0,
        Wheels = 1,
        Track = 2,
        Engine = 3,
        Mobility = 4
    }

    /// <summary>Categories of sections, by the field names of their titles. Values before these sections belong to all categories.</summary>
    private static readonly Dictionary<string, ETrackCategory> SectionCategories = new()
    {
        [nameof(DIYUserCustomizeProceduralTrackProperty.TireTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.RoadWheelTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.RoadWheelGroupTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.InterleaveTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.SupportWheelTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.SprocketWheelTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.IdlerWheelTitleLabel)] = ETrackCategory.Wheels,
        [nameof(DIYUserCustomizeProceduralTrackProperty.TrackTitleLabel)] = ETrackCategory.Track,
        [nameof(DIYUserCustomizeProceduralTrackProperty.EngineTitleLabel)] = ETrackCategory.Engine,
        [nameof(DIYUserCustomizeProceduralTrackProperty.HullTitleLabel)] = ETrackCategory.Mobility,
        [nameof(DIYUserCustomizeProceduralTrackProperty.SuspensionTitleLabel)] = ETrackCategory.Mobility,
        [nameof(DIYUserCustomizeProceduralTrackProperty.FrictionTitleLabel)] = ETrackCategory.Mobility
    };

    /// <summary>
    /// Title controls from the latest drawing, by field name. A section that the filters left out
    /// has no entry.
    /// </summary>
    private readonly Dictionary<string, Control> _sectionElements = [];
    private TrackSchematicControl _schematic = null!;
    /// <summary>
    /// Rule for which the filters were last reset, so that a refresh of the same rule keeps them.
    /// </summary>
    private string _filterRuleGuid = "";
    private ETrackCategory _category;

    /// <summary>Whether to show only values that differ from the default.</summary>
    private bool _isModifiedOnly;

    private VehicleWorkshopInspectorUIComponent Inspector => Entity.Get<VehicleWorkshopInspectorUIComponent>()!;

    /// <summary>
    /// Source for the click handlers, the texts and the selected marks alike, so a button added
    /// here gets all three. Each read builds a new array.
    /// </summary>
    private (Button Button, ETrackCategory Category, string Text)[] CategoryButtons =>
    [
        (view.InspectorCatAllButton, ETrackCategory.All, "All"), (view.InspectorCatWheelsButton, ETrackCategory.Wheels, "Wheels"),
        (view.InspectorCatTrackButton, ETrackCategory.Track, "Track"), (view.InspectorCatEngineButton, ETrackCategory.Engine, "Engine"),
        (view.InspectorCatMobilityButton, ETrackCategory.Mobility, "Mobility")
    ];

    public override void OnActivate()
    {
        _schematic = new TrackSchematicControl(view.InspectorSchematic)
        {
            onBeginDrag = () => Inspector.BeginParameterDrag(),
            onValueChanged = () => Inspector.NotifyParameterChanged(),
            onEndDrag = () => Inspector.EndParameterDrag(),
            onPartDoubleClicked = ShowPart
        };
        foreach ((Button button, ETrackCategory category, _) in CategoryButtons)
            button.Click += (_, _) => ChooseCategory(category);
        view.InspectorModifiedButton.Click += (_, _) =>
        {
            _isModifiedOnly = !_isModifiedOnly;
            RedrawFromTop();
        };
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_schematic.Attach, _schematic.Detach);
    }

    public override void BindL10n()
    {
        foreach ((Button button, _, string text) in CategoryButtons)
            button.Content = LocalizationManager.Get(text);
        view.InspectorModifiedButton.Content = LocalizationManager.Get("OnlyChanged");
    }

    public void RefreshPickedRule(DIYBaseData? part, DIYUserCustomizeBaseProperty? properties)
    {
        bool isObject = gameMode.CurEditType.Get() == EEditType.Object;
        VehicleDIYPickedSubObject? inside = gameMode.CurPickedSubObject.Get();
        var gear = part as DIYProceduralTrackData;
        var record = properties as DIYUserCustomizeProceduralTrackProperty;
        bool isGear = isObject && gear is not null && record is not null;
        // Another gear rule resets the filters. Parts that are not running gear skip this, so
        // going from a gear to a gun and back to the same gear keeps them.
        if (isGear && gameMode.CurPickedRule.Get()?.Rule.ruleGuid is { } ruleGuid && ruleGuid != _filterRuleGuid)
            (_filterRuleGuid, _category, _isModifiedOnly) = (ruleGuid, ETrackCategory.All, false);

        SetVisible(view.InspectorCategoryBar, isGear && inside is null);
        foreach ((Button button, ETrackCategory category, _) in CategoryButtons)
            button.Classes.Set(SelectedClass, category == _category);
        view.InspectorModifiedButton.Classes.Set(SelectedClass, _isModifiedOnly);

        // The pattern covers both null and a tire, so isGear is required in either case. That is
        // why gear and record cannot be null in Bind below.
        bool isDrawn = isGear && inside is null or { Kind: EVehicleSubObject.Tire };
        SetVisible(view.InspectorSchematic, isDrawn);
        if (isDrawn)
            _schematic.Bind(gear!, record!);
        else
            _schematic.Unbind();
    }

    /// <summary>
    /// An edit can make a value start or stop counting as changed, so with that filter on, the rows
    /// already drawn may no longer match. A chosen category also gives true.
    /// </summary>
    public bool IsReEmitNeeded(DIYUserCustomizeBaseProperty? properties) =>
        properties is DIYUserCustomizeProceduralTrackProperty && (_category != ETrackCategory.All || _isModifiedOnly);

    public void OnPropertiesSaved() => _schematic.Repaint();

    /// <summary>Draws the values that pass the selected filters. A search covers all values, regardless of these.</summary>
    public bool TryDrawFields(DIYUserCustomizeBaseProperty properties, string searchText)
    {
        if (properties is not DIYUserCustomizeProceduralTrackProperty)
            return false;

        // Controls of the previous drawing must not remain as scroll targets. Other property types
        // return above and leave the map as it is.
        _sectionElements.Clear();
        (ETrackCategory chosen, bool isModifiedOnly) = searchText.Length > 0 ? (ETrackCategory.All, false) : (_category, _isModifiedOnly);
        var current = ETrackCategory.All;
        (string Name, DisplayTitleLabelProperty Title)? pending = null;
        foreach (string name in properties.GetEditableFields(isAllFields: false))
        {
            // A name without an entry keeps the category of the last listed title, so the order of
            // the fields decides. After TrackTitleLabel, values count as Track until
            // EngineTitleLabel switches to Engine.
            current = SectionCategories.GetValueOrDefault(name, current);
            // Values ahead of the first listed title still have the category All and pass whatever
            // is chosen.
            if (chosen != ETrackCategory.All && current != ETrackCategory.All && current != chosen)
                continue;

            object? value = properties.GetField(name);
            if (value is DisplayTitleLabelProperty title)
            {
                // Among changed values only, draw a title once a value follows it.
                pending = (name, title);
                // Without the changed-only filter, a title appears even if no value follows it.
                // With it, the next title replaces one that is still waiting, so a section without
                // changes leaves no trace.
                if (!isModifiedOnly)
                    DrawPending();
                continue;
            }

            if (isModifiedOnly && !Inspector.IsModified(value))
                continue;

            // Draws the waiting title before the first value of its section and does nothing for
            // the later ones, as DrawPending clears it.
            DrawPending();
            Inspector.DrawFieldRow(name, value);
        }

        return true;

        void DrawPending()
        {
            if (pending is { } section)
                _sectionElements[section.Name] = Inspector.DrawSectionTitle(section.Title);
            pending = null;
        }
    }

    private void ChooseCategory(ETrackCategory category)
    {
        // Clicking the chosen category again keeps the scroll position.
        if (category == _category)
            return;

        _category = category;
        RedrawFromTop();
    }

    private void RedrawFromTop()
    {
        // The rows are replaced first, and then the list goes back to the top, as the old offset
        // has no meaning among the new rows.
        Inspector.RefreshInspector();
        view.InspectorScroll.Offset = default;
    }

    private void ShowPart(ETrackSchematicPart part, int index)
    {
        if (gameMode.CurPickedRule.Get() is not { } picked)
            return;

        // Only tires are picked as single items, by their index. The other parts lead to a section
        // of values, where the index plays no role.
        if (part == ETrackSchematicPart.Tire)
        {
            gameMode.PickSubObject(picked.FullPath, picked.Rule.ruleGuid, EVehicleSubObject.Tire, index);
            return;
        }

        // The sections belong to the values of the gear itself, so a picked sub-object first gives
        // way to its rule.
        if (gameMode.CurPickedSubObject.Get() is { } inside)
            gameMode.PickInHierarchy(inside.RuleGuid);
        switch (part)
        {
            case ETrackSchematicPart.RoadWheel: ShowSection(nameof(DIYUserCustomizeProceduralTrackProperty.RoadWheelTitleLabel)); break;
            case ETrackSchematicPart.SupportWheel: ShowSection(nameof(DIYUserCustomizeProceduralTrackProperty.SupportWheelTitleLabel)); break;
            case ETrackSchematicPart.SprocketWheel: ShowSection(nameof(DIYUserCustomizeProceduralTrackProperty.SprocketWheelTitleLabel)); break;
            case ETrackSchematicPart.IdlerWheel: ShowSection(nameof(DIYUserCustomizeProceduralTrackProperty.IdlerWheelTitleLabel)); break;
            case ETrackSchematicPart.CenterOfGravity: ShowSection(nameof(DIYUserCustomizeProceduralTrackProperty.HullTitleLabel)); break;
        }
    }

    private void ShowSection(string title)
    {
        // Another category could hide the section, so the filter moves to the section's own; All
        // shows it already. The lookup throws for an unknown title, so each title that ShowPart
        // passes needs an entry in SectionCategories.
        if (_category != ETrackCategory.All)
            _category = SectionCategories[title];
        // This redraw fills _sectionElements, so the lookup below has to come after it.
        Inspector.RefreshInspector();
        // The title is missing if, for example, the changed-only filter is on and no value of the
        // section has changed.
        if (!_sectionElements.TryGetValue(title, out Control? section))
            return;

        // New rows have no position until they are laid out, so the title's offset can be measured
        // only after this.
        view.InspectorScroll.UpdateLayout();
        if (section.TranslatePoint(default, view.InspectorFields) is { } offset)
            view.InspectorScroll.Offset = new Vector(0, offset.Y);
    }
}
