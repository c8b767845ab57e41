/*
 * Ties a toggle to the vehicle selected in the card list: a selection updates the toggle, and a
 * change of the toggle is stored for that vehicle. A saved profile refreshes both the toggle and
 * the summary text.
 */
namespace Vantrel.Core;

/// <summary>Toggle that bans the selected vehicle for bots, in offline battles.</summary>
public sealed class VehiclePickBotUsageComponent : VehiclePickXmlComponentBase
{
    private VehiclePickCardListComponent _cardList = null!;

    public override void OnActivate()
    {
        // AddListeners subscribes to this list, so it must be looked up before.
        _cardList = Entity.Get<VehiclePickCardListComponent>()!;
        view.VPBotUsageOption.IsVisible = GameDataManager.OfflineMode.Get();
    }

    public override void BindL10n() => L10n.SetRich(view.VPBotUsageLabel, BotUsageBan.FormatSummary());

    public override void AddListeners()
    {
        base.AddListeners();
        _cardList.OnVehicleSelected += OnVehicleSelected;
        view.VPBotUsageToggle.Changed += OnUsageChanged;
        Listen<ProfileSavedEvent>(OnProfileSaved);
    }

    private void OnVehicleSelected(VehicleInfo vehicle) => BotUsageBan.ShowOn(view.VPBotUsageToggle, vehicle);

    private void OnProfileSaved(ProfileSavedEvent saved)
    {
        if (_cardList.SelectedVehicle is { } vehicle)
            OnVehicleSelected(vehicle);
        BindL10n();
    }

    private void OnUsageChanged(bool isAllowed)
    {
        // Without a selected vehicle there is nothing to store the change for, so it is dropped.
        if (_cardList.SelectedVehicle is { } vehicle)
            BotUsageBan.SetAllowed(vehicle, isAllowed);
    }
}
