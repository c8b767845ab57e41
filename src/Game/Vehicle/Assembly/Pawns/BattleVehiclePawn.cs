using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct BattleVehiclePawnConfig : IVehiclePawnConfig
{
    public VehicleInitSystem? vehicleInitSystem;
    public string vehicleName;
    public int hp;

    public readonly VehicleInitSystem? VehicleInitSystem => vehicleInitSystem;
}

/// <summary>The body of a ground vehicle or ship in battle.</summary>
public sealed class BattleVehiclePawn : BaseVehiclePawn<BattleVehiclePawnConfig>
{
    private readonly PawnPossession<IVehiclePawnBehavior> _possession = new();

    public override IController? Controller => _possession.Controller;
    public IVehiclePawnBehavior? Behavior => _possession.Behavior;

    /// <summary>Seconds under water without a break.</summary>
    public PropValue<float> drownTime { get; } = new();

    protected override void OnInit()
    {
        base.OnInit();
        vehicleName = Config.vehicleName;
        hp.Set(Config.hp);
        defaultHP = hp.Get();
        _possession.Setup(this);
    }

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class =>
        _possession.TryGetBehavior(out behavior);

    public override void UnPossessed() => _possession.OnUnPossessed();
    public override bool CanUserControlGun() => Behavior?.CanUserControlGun() ?? false;
    public override bool IsAutoSubstituteCrew() => Behavior?.IsAutoSubstituteCrew() ?? false;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _possession.Reset();
        drownTime.Reset();
    }
}
