/*
 * Offers gun convergence distances for the selected aircraft and stores the chosen one under the
 * aircraft's load GUID. Each selection first hides the section; for an aircraft, an asynchronous
 * load then supplies the default distance, fills the dropdown and shows the section again. The
 * dropdown reports only an index, so _choices must hold the same order as the entries on display.
 */
namespace Vantrel.Core;

/// <summary>Convergence distance of the selected aircraft's guns.</summary>
public sealed class VehiclePickConvergenceComponent : VehiclePickXmlComponentBase
{
    private static readonly int[] ConvergencePresets = [200, 400, 600, 800, 1000, 1200, 1500, 2000];

    private VehicleInfo? _selectedVehicle;

    /// <summary>The presets, and the initial value if it is none of them.</summary>
    private int[] _choices = [];

    public override void OnActivate() => view.VPConvergenceField.Changed += Choose;

    public override void AddListeners()
    {
        base.AddListeners();
        Entity.Get<VehiclePickCardListComponent>()!.OnVehicleSelected += OnVehicleSelected;
    }

    private void OnVehicleSelected(VehicleInfo vehicle)
    {
        _selectedVehicle = vehicle;
        view.VPConvergenceSection.IsVisible = false;
        if (vehicle.type == VehicleInfo.Type.Aviation)
            Refresh(vehicle).Forget("Where the guns of an aircraft cross");
    }

    private async Task Refresh(VehicleInfo aircraft)
    {
        // The selection can change or the screen can close during the load, so a late result is
        // dropped.
        if (await VehicleTextDataManager.AsyncLoadCommonFlightTextData(aircraft) is not { } data || !IsAlive || aircraft != _selectedVehicle)
            return;

        int distance = CommonDataManager.Instance.GetPropertyValue(FlightInitSystem.ConvergenceProperty, aircraft.GetLoadGUID(), data.CrossingDistance);
        // A distance of 500 gives 200, 400, 500, 600 and so on, with index 2 selected. A distance
        // of 600 adds nothing, because Union drops duplicates.
        _choices = [.. ConvergencePresets.Union([distance]).Order()];
        view.VPConvergenceField.SetChoices([.. _choices.Select(static metres => $"{metres} {LocalizationManager.Get("m")}")]);
        view.VPConvergenceField.SetQuietly(Array.IndexOf(_choices, distance));
        view.VPConvergenceSection.IsVisible = true;
    }

    private void Choose(int index)
    {
        CommonDataManager.Instance.SetPropertyValue(FlightInitSystem.ConvergenceProperty, _selectedVehicle!.GetLoadGUID(), _choices[index]);
        CommonDataManager.Instance.SaveStorage();
    }
}
