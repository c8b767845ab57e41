/*
 * Rewrites the countdown on activation and whenever the pawn's drownTime changes; without a battle
 * pawn the text stays empty.
 */
namespace Vantrel.Core;

/// <summary>Counts down while the vehicle is under water.</summary>
public sealed class TankUIWaterDrownComponent : TankUIComponent
{
    public override void OnActivate()
    {
        base.OnActivate();
        RefreshState();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        if (VehicleComponents.battleVehiclePawn is { } pawn)
            Listen(pawn.drownTime, (_, _) => RefreshState());
    }

    private void RefreshState()
    {
        float drownTime = VehicleComponents.battleVehiclePawn?.drownTime.Get() ?? 0;
        // With a maximum of 20 s and 7.5 s under water, 12.5 is shown.
        float left = vehicleInitSystem.CurWaterPassiveParam.GetMaxDrownSurvivalTime() - drownTime;
        view.waterDrown.Text = drownTime > 0 ? LocalizationManager.Format("WaterDrownCountDown", $"{left:F1}") : "";
    }
}
