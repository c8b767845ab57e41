/*
 * Runs the dialog in which a player overrides the rank, nation and year of the selected vehicle.
 * OnActivate wires the controls once, and OnOpenClicked fills them from the vehicle and shows the
 * dialog. From then on each change of a toggle or field goes through SaveOverride, which stores
 * all the values under the vehicle's load GUID and redraws the list and strip. The class keeps no
 * copy of the edit: the controls hold it, and the vehicle is asked of GarageManager each time.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Lets the player give a vehicle another rank, nation or year. Every change takes effect at once.</summary>
public sealed class GarageOverrideXmlComponent : GarageXmlComponent
{
    /// <summary>
    /// The dropdown's index is an index into this array, both when the dialog is filled and when it
    /// is saved, so choices and array must keep the same order.
    /// </summary>
    private static readonly NationType[] Nations = [.. Enum.GetValues<NationType>().Where(static nation => nation != NationType.NONE)];

    public override void OnActivate()
    {
        // Range takes a start and a count, so the list ends at MaxRank if MinRank is 1. The
        // conversions between rank and index by one rest on the same condition.
        view.RankOverrideField.SetChoices([.. Enumerable.Range(VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank).Select(static rank => rank.ToRomanDisplay())]);
        view.VehicleOverrideButton.Click += OnOpenClicked;
        view.OverrideDialogCloseButton.Click += (_, _) => Close();
        view.RankOverrideToggle.Changed += _ => SaveOverride();
        view.NationOverrideToggle.Changed += _ => SaveOverride();
        view.EraOverrideToggle.Changed += _ => SaveOverride();
        view.RankOverrideField.Changed += _ => SaveOverride();
        view.NationOverrideField.Changed += _ => SaveOverride();
        view.EraOverrideField.Changed += _ => SaveOverride();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(GarageManager.Instance.OnVehicleLoaded, OnVehicleLoaded);
    }

    public override void RemoveListeners()
    {
        Close();
        base.RemoveListeners();
    }

    /// <summary>Closes the panel. Hides its button for designs from the workshop, where their rank, nation and year are set.</summary>
    private void OnVehicleLoaded()
    {
        // An open dialog would still show the values of the previous vehicle, while a change would
        // be saved to the new one.
        Close();
        view.VehicleOverrideButton.IsVisible = GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle) && vehicle is not AbstractDIYVehicleInfo;
    }

    private void OnOpenClicked(object? sender, RoutedEventArgs e)
    {
        if (!GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            return;

        CommonData.VehicleOverrideConfigure? own = vehicle.GetOverrideConfigure();
        // The controls are set quietly, because a Changed event would run SaveOverride while the
        // others still hold old values. A vehicle without an override has all three toggles off.
        view.RankOverrideToggle.SetQuietly(own?.isRankOverride ?? false);
        view.NationOverrideToggle.SetQuietly(own?.isNationOverride ?? false);
        view.EraOverrideToggle.SetQuietly(own?.isEraOverride ?? false);
        // Clamped first, then shifted to a list index: rank 4 selects index 3, and SaveOverride
        // adds the one again.
        view.RankOverrideField.SetQuietly(Math.Clamp(vehicle.GetRank(), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank) - 1);
        view.NationOverrideField.SetChoices([.. Nations.Select(static nation => nation.GetDisplayName())]);
        // IndexOf gives -1 for a nation that is not in the array, such as NONE; Max turns that
        // into the first entry.
        view.NationOverrideField.SetQuietly(Math.Max(0, Array.IndexOf(Nations, vehicle.GetNationType())));
        view.EraOverrideField.SetWithoutNotify(vehicle.GetVehicleProduceYear());
        RefreshRows();
        view.OverrideDialog.IsVisible = true;
    }

    private void Close()
    {
        view.OverrideDialog.IsVisible = false;
    }

    private void SaveOverride()
    {
        RefreshRows();
        if (!GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            return;

        CommonDataManager.Instance.SetVehicleOverride(vehicle.GetLoadGUID(),
            view.RankOverrideToggle.Value, view.RankOverrideField.Value + 1,
            view.NationOverrideToggle.Value, Nations[view.NationOverrideField.Value],
            view.EraOverrideToggle.Value, view.EraOverrideField.Value);
        // The list comes first, as the strip reloads itself from GarageManager's list in the next
        // call.
        GarageManager.Instance.RefreshVehicleList();
        Entity.Get<GarageVehicleXmlComponent>()?.RefreshAfterOverrideChanged();
    }

    private void RefreshRows()
    {
        SetOverrideRowState(view.RankOverrideField, view.RankOverrideToggle.Value);
        SetOverrideRowState(view.NationOverrideField, view.NationOverrideToggle.Value);
        SetOverrideRowState(view.EraOverrideField, view.EraOverrideToggle.Value);
    }

    private static void SetOverrideRowState(Control field, bool enabled)
    {
        field.IsEnabled = enabled;
        // The style class goes on the field's direct parent, so wrapping a field in another
        // element would move the highlight.
        field.Parent!.Classes.Set("gp-override-card-enabled", enabled);
    }
}
