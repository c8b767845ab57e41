/*
 * Groups the vehicle-driven behaviour of a VRM character so that one Dispose ends it all. The
 * expression provider turns events of the pawn and the guns into timed expressions, and wakes the
 * head tracking with each of them.
 */
namespace Vantrel.Core;

/// <summary>Additional behaviour of characters from VRM avatar files.</summary>
public sealed record VrmFeatures(VrmVehicleForceProvider forceProvider, VrmVehicleExpressionProvider? expressionProvider) : IDisposable
{
    public void Dispose()
    {
        forceProvider.Dispose();
        expressionProvider?.Dispose();
    }
}

/// <summary>Shows events of the battle in a commander's facial expression.</summary>
public sealed class VrmVehicleExpressionProvider : Listener, IDisposable
{
    private readonly VrmExpressionControl _expressionControl;
    /// <summary>
    /// Only used here: Dispose stops this class's own listeners and leaves the head tracking
    /// running.
    /// </summary>
    private readonly VehicleHeadTrackingProvider _headTracking;

    public VrmVehicleExpressionProvider(VehicleInitSystem vehicle, VrmExpressionControl expressionControl, VehicleHeadTrackingProvider headTracking)
    {
        (_expressionControl, _headTracking) = (expressionControl, headTracking);
        Listen(vehicle.basePawn?.OnDamaged, _ => Show(EExpressionPreset.Angry, hold: 1, fadeOut: 0.3f));
        Listen(vehicle.basePawn?.OnRicocheted, _ => Show(EExpressionPreset.Surprised, hold: 1, fadeOut: 0.1f));
        foreach (TankFire gun in vehicle.vehicleComponents.tankfireList)
            Listen(gun.OnDestroyed, _ => Show(EExpressionPreset.Happy, hold: 2, fadeOut: 0.3f));
    }

    public void Dispose() => StopAllListening();

    private void Show(EExpressionPreset preset, float hold, float fadeOut)
    {
        // With hold 1 and fadeOut 0.3, an expression takes 0.1 + 1 + 0.3 = 1.4 in all.
        _expressionControl.AddExpression(preset, intensity: 1, fadeIn: 0.1f, hold, fadeOut);
        _headTracking.ExitRelax();
    }
}
