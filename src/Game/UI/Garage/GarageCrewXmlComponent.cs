/*
 * Keeps the crew bar in step with the selected vehicle and its commander. Both are looked up
 * afresh at each use, so no copy here can go stale. The events lead to RefreshLayout, which
 * redraws the whole bar.
 */
namespace Vantrel.Core;

/// <summary>Shows the commander of the vehicle in the garage, opens the commander screen, and stores the choice made there.</summary>
public sealed class GarageCrewXmlComponent : GarageXmlComponent
{
    private static VehicleInfo? Vehicle => GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle) ? vehicle : null;
    private static CrewData? Commander => Vehicle is { } vehicle ? CommanderAssignments.Of(vehicle) : null;

    /// <summary>
    /// The commander is read at the click, not at activation, so the screen opens with the current
    /// one.
    /// </summary>
    public override void OnActivate() => view.CrewBar.Click += static (_, _) => CrewXmlCtrl.Open(Commander);

    public override void BindL10n() => RefreshLayout();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CrewChangeEvent>(HandleCrewChangeEvent);
        Listen<CrewSkinChangedEvent>(_ => RefreshLayout());
        Listen(GarageManager.Instance.OnVehicleLoaded, RefreshLayout);
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, RefreshLayout);
    }

    private void RefreshLayout()
    {
        CrewData? commander = Commander;
        view.CrewBar.IsVisible = Vehicle is { } vehicle && CommanderAssignments.CanHaveOne(vehicle);
        // A null commander turns the name into a prompt and leaves the description null, which
        // hides its label below.
        view.CrewNameLabel.Text = commander?.crewName.GetDisplayName() ?? LocalizationManager.Get("AssignAnyCommander");
        view.CrewDescLabel.Text = commander?.shortCrewDescription.GetDisplayName();
        view.CrewDescLabel.IsVisible = !string.IsNullOrEmpty(view.CrewDescLabel.Text);
        view.CrewAvatar.ShowPortrait(commander);
    }

    private void HandleCrewChangeEvent(CrewChangeEvent change)
    {
        // Store first, because RefreshLayout reads the commander back from the assignments. With
        // no vehicle selected, the choice is dropped.
        if (Vehicle is { } vehicle)
            CommanderAssignments.Assign(vehicle, change.CrewData);
        RefreshLayout();
    }
}
