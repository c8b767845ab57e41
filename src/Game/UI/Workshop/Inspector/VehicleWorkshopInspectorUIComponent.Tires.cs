/*
 * Edits the tyre list that VehicleDIYSubObjects finds in the selected part's properties. Adding
 * and removing go through Edit, so the list change and its save form one undo step, and then move
 * the focus with FocusTire. Drawing follows that focus: DrawSteerDataPropertyField shows either
 * the fields of one tyre or a button for each tyre plus one to add another.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// The tyres of a running gear: all of them, or one.
public sealed partial class VehicleWorkshopInspectorUIComponent
{
    private List<TireProperty>? Tires => VehicleDIYSubObjects.GetTires(_properties);

    /// <summary>Adds a copy of the last tyre, or a default one if there is none, and selects it.</summary>
    public void AddTire()
    {
        if (Tires is not { } tires)
            return;

        Edit(() =>
        {
            tires.Add(tires.Count > 0 ? tires[^1].Clone() : new TireProperty());
            AsyncSaveProperties(refreshInspector: true);
        });
        // The count is read after the addition, so it points at the new tyre: two tyres become
        // three, and index 2 is selected.
        FocusTire(tires.Count - 1);
    }

    public void RemoveTire(int index)
    {
        if (Tires is not { } tires || index < 0 || index >= tires.Count)
            return;

        Edit(() =>
        {
            tires.RemoveAt(index);
            AsyncSaveProperties(refreshInspector: true);
        });
        // Goes back to all tyres, because the removed index now belongs to the next tyre or lies
        // past the end.
        FocusTire(-1);
    }

    /// <param name="index">Index of the tyre; -1 for all tyres.</param>
    public void FocusTire(int index)
    {
        if (PickedRule is not { } rule)
            return;

        // The new focus is stored before the events are raised, as a redraw reads it through
        // SubFocus.
        gameMode.CurPickedSubObject.Set(new VehicleDIYPickedSubObject(rule.ruleGuid, EVehicleSubObject.Tire, index));
        gameMode.RaiseSubObjectsChanged(rule.ruleGuid);
        gameMode.RaisePickedChanged();
    }

    private void DrawSteerDataPropertyField(List<TireProperty> tires)
    {
        // An index of -1, or one past the end such as 3 with three tyres, falls through to the
        // list.
        if (SubFocus is { Kind: EVehicleSubObject.Tire, Index: >= 0 and var index } && index < tires.Count)
        {
            DrawTire(tires[index], index);
            return;
        }

        // Without a focus inside the part, this list is just one field among the part's rows and
        // opens no section of its own.
        if (SubFocus is not null)
            _builder.BeginSection(LocalizationManager.Get("Tire"));
        for (int i = 0; i < tires.Count; i++)
        {
            // Each button needs its own copy: a captured loop variable would equal tires.Count by
            // the time of a click.
            int tire = i;
            DrawButton(VehicleDIYSubObjects.GetTireName(i), ">", () => FocusSubObject(EVehicleSubObject.Tire, tire));
        }

        DrawButtonField("AddTire", "+", AddTire);
    }

    /// <summary>
    /// Reached only while a tyre has the focus, so IsOwnItem holds and the number rows get no
    /// switch. The two switch fields keep theirs, since they have no number to show.
    /// </summary>
    private void DrawTire(TireProperty tire, int index)
    {
        _builder.BeginSection(VehicleDIYSubObjects.GetTireName(index));
        DrawSwitchField(nameof(tire.isMotor), tire.isMotor);
        DrawSwitchField(nameof(tire.isSteerable), tire.isSteerable);
        DrawToggleableField(nameof(tire.maxSteerAngle), tire.maxSteerAngle);
        DrawToggleableField(nameof(tire.radius), tire.radius);
        DrawToggleableField(nameof(tire.perAxle), tire.perAxle);
        DrawToggleableField(nameof(tire.spacingOnAxle), tire.spacingOnAxle);
        DrawToggleableField(nameof(tire.width), tire.width);
        DrawVectorProperty(nameof(tire.position), tire.position);
        DrawButtonField("Remove", "-", () => RemoveTire(index));
    }

    /// <summary>
    /// Reads the selection at the time of the click, and does nothing if no part is selected.
    /// </summary>
    private void FocusSubObject(EVehicleSubObject kind, int index)
    {
        if (gameMode.CurPickedRule.Get() is { } picked)
            gameMode.PickSubObject(picked.FullPath, picked.Rule.ruleGuid, kind, index);
    }
}
