using Vantrel.Core.Interface;

namespace Vantrel.Core;

public enum ECameraZoomType { Sight = 0, Binocular = 1 }

/// <summary>The pawn of a ground vehicle or ship, for cameras, displays and bots.</summary>
public interface IVehiclePawn
{
    VehicleInitSystem? vehicleSystem { get; }
    VehicleConsumeItem SmokeConsumeItem { get; }
    VehicleConsumeItem FireExtinguisherItem { get; }

    /// <summary>In metres.</summary>
    int GetViewRange();
    (float min, float max) GetZoomRatio(ECameraZoomType zoomType);
    bool HasThermalVision(ECameraZoomType zoomType);
    void CreateSmoke();
    bool CanUserControlGun();
}

/// <summary>The behaviour that a controller adds to a ground vehicle or ship.</summary>
public interface IVehiclePawnBehavior : IPawnBehavior, IDamageablePawnBehavior, ISupplyable
{
    BattleVehiclePawn? VehiclePawn { get; set; }
    bool CanUserControlGun();
    bool IsAutoSubstituteCrew();
    bool IsKeepWreckage();
}
