namespace Vantrel.Core;

/// <summary>What only a person from an avatar file does in a hatch.</summary>
public sealed record VrmFeatures(VrmVehicleForceProvider forceProvider, VrmVehicleExpressionProvider? expressionProvider) : IDisposable
{
    public void Dispose()
    {
        forceProvider.Dispose();
        expressionProvider?.Dispose();
    }
}

/// <summary>Shows on a commander's face how the fight goes.</summary>
public sealed class VrmVehicleExpressionProvider : IDisposable
{
    private readonly VrmExpressionControl _expressionControl;
    private readonly VehicleHeadTrackingProvider _headTracking;
    private readonly IPawn? _pawn;
    private readonly TankFire[] _tankFires;

    public VrmVehicleExpressionProvider(VehicleInitSystem vehicle, VrmExpressionControl expressionControl, VehicleHeadTrackingProvider headTracking)
    {
        (_expressionControl, _headTracking, _pawn) = (expressionControl, headTracking, vehicle.basePawn);
        _tankFires = [.. vehicle.vehicleComponents.tankfireList];
        _pawn?.OnDamaged.AddListener(HandleDamaged);
        _pawn?.OnRicocheted.AddListener(HandleRicocheted);
        foreach (TankFire gun in _tankFires)
            gun.OnDestroyed.AddListener(HandleKill);
    }

    public void Dispose()
    {
        _pawn?.OnDamaged.RemoveListener(HandleDamaged);
        _pawn?.OnRicocheted.RemoveListener(HandleRicocheted);
        foreach (TankFire gun in _tankFires)
            gun.OnDestroyed.RemoveListener(HandleKill);
    }

    private void HandleKill(BaseInitSystem victim) => Show(EExpressionPreset.Happy, hold: 2, fadeOut: 0.3f);
    private void HandleDamaged(OnDamagedCallback hit) => Show(EExpressionPreset.Angry, hold: 1, fadeOut: 0.3f);
    private void HandleRicocheted(OnRicochetedCallback hit) => Show(EExpressionPreset.Surprised, hold: 1, fadeOut: 0.1f);

    private void Show(EExpressionPreset preset, float hold, float fadeOut)
    {
        _expressionControl.AddExpression(preset, intensity: 1, fadeIn: 0.1f, hold, fadeOut);
        _headTracking.ExitRelax();
    }
}
