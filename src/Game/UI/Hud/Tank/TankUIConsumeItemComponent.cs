using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Smoke and fire extinguishers: how many are left, and when the next one can be used.</summary>
public sealed class TankUIConsumeItemComponent : TankUIComponent, IUpdatable
{
    private BattleVehiclePawn Pawn => VehicleComponents.battleVehiclePawn!;

    public override void OnActivate()
    {
        base.OnActivate();
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        ShowKey(view.smokeEmitShortKey, keys.Smoke, "SmokeEmitButtonInfo");
        ShowKey(view.fireExtinguisherShortKey, keys.FireExtinguisher, "FireExtinguisherButtonInfo");
        view.smokeEmit.IsVisible = GameDataManager.IsSmokeEnabled && vehicleInitSystem.CurPlayerStateParam.isEnableSmoke;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.smokeEmit.Click += OnSmokeEmitClicked;
        view.fireExtinguisher.Click += OnFireExtinguisherClicked;
    }

    public void Update(float dt)
    {
        Show(Pawn.SmokeConsumeItem, view.smokeEmitReload, view.smokeEmitLeftCount);
        Show(Pawn.FireExtinguisherItem, view.fireExtinguisherReload, view.fireExtinguisherLeftCount);

        // Highlight the extinguisher: a fire destroys the modules beside it within seconds, which leaves no time to search for the key.
        bool isBurning = vehicleInitSystem.VehicleBuffContainer?.ContainsBuff<VehicleOilFireBuff>() == true;
        view.fireExtinguisher.Classes.Set("urgent", isBurning && Pawn.FireExtinguisherItem.GetReloadPercentage() >= 1);
    }

    private static void Show(VehicleConsumeItem item, FilledImage fill, TextBlock count)
    {
        float ready = item.GetReloadPercentage();
        fill.Amount = ready < 1 ? ready : 0;
        count.Text = StringManager.Instance.GetString(item.GetCount());
    }

    private void OnSmokeEmitClicked(object? sender, RoutedEventArgs e) => Pawn.CreateSmoke();
    private void OnFireExtinguisherClicked(object? sender, RoutedEventArgs e) => Pawn.UseFireExtinguisher();
}
