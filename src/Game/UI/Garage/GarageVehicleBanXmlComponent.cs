/*
 * Connects the bot toggle to the selected vehicle: a load or a saved profile redraws the toggle
 * and its summary, and a change by the player goes to BotUsageBan.
 */
namespace Vantrel.Core;

/// <summary>Lets the player keep a vehicle from bots.</summary>
public sealed class GarageVehicleBanXmlComponent : GarageXmlComponent
{
    public override void BindL10n() => L10n.SetRich(view.BotUsageLabel, BotUsageBan.FormatSummary());

    public override void AddListeners()
    {
        base.AddListeners();
        view.BotUsageToggle.Changed += OnBotUsageChanged;
        Listen(GarageManager.Instance.OnVehicleLoaded, Refresh);
        Listen<ProfileSavedEvent>(_ => Refresh());
    }

    private void Refresh()
    {
        // With no vehicle selected the toggle keeps its state, but the summary is still rewritten.
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            BotUsageBan.ShowOn(view.BotUsageToggle, vehicle);
        BindL10n();
    }

    private static void OnBotUsageChanged(bool isAllowed)
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            BotUsageBan.SetAllowed(vehicle, isAllowed);
    }
}
