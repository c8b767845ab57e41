using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>The fire extinguishers: how many are left, and when the next one can be used.</summary>
public sealed class TankUIConsumeItemComponent : TankUIComponent, IUpdatable
{
    private BattleVehiclePawn Pawn => Parts.battleVehiclePawn!;

    public override void OnActivate()
    {
        base.OnActivate();
        ShowKey(view.fireExtinguisherShortKey, InputActionManager.Instance.gameControl.Ground.FireExtinguisher);
        RefreshFireExtinguisherCount();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.fireExtinguisher.Click += OnFireExtinguisherClicked;
        Pawn.FireExtinguisherItem.OnConsumeEmit.AddListener(OnFireExtinguisherEmit);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        view.fireExtinguisher.Click -= OnFireExtinguisherClicked;
        Parts.battleVehiclePawn?.FireExtinguisherItem.OnConsumeEmit.RemoveListener(OnFireExtinguisherEmit);
    }

    public void Update(float dt)
    {
        float ready = Pawn.FireExtinguisherItem.GetReloadPercentage();
        view.fireExtinguisherReload.Amount = ready < 1 ? ready : 0;
    }

    private void OnFireExtinguisherClicked(object? sender, RoutedEventArgs e) => Pawn.UseFireExtinguisher();
    private void OnFireExtinguisherEmit(VehicleConsumeItem item) => RefreshFireExtinguisherCount();
    private void RefreshFireExtinguisherCount() => view.fireExtinguisherLeftCount.Text = StringManager.Instance.GetString(Pawn.FireExtinguisherItem.GetCount());
}
