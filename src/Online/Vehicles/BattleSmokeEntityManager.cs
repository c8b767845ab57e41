using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Synchronizes smoke. Each cloud is reported by the client that controls the vehicle which has laid it.</summary>
public sealed class BattleSmokeEntityManager : IDisposable
{
    public BattleSmokeEntityManager() => SmokeAreaManager.Instance.OnSmokeCreated.AddListener(OnClientSmokeCreated);

    public void CreateClientSmoke(SmokeAreaState state)
    {
        if (state.SmokeArea is not { Position: { } position } area || !(state.AliveTime >= 0 && state.AliveTime < area.Duration))
            return;

        // Create the cloud without a vehicle, so that this client does not report it again.
        var cloud = new CreateSmokeParameter { Position = position.ToQuelt(), Time = state.AliveTime, Duration = area.Duration, Scale = area.Scale };
        SmokeAreaManager.Instance.CreateSmoke(cloud).Forget("Laying smoke");
    }

    public void Dispose()
    {
        if (SmokeAreaManager.IsValid)
            SmokeAreaManager.Instance.OnSmokeCreated.RemoveListener(OnClientSmokeCreated);
    }

    private static void OnClientSmokeCreated(CreateSmokeParameter parameter)
    {
        if (parameter.Vehicle is { } vehicle && BattleService.G?.VehicleEntityManager.GetVehicleEntityFromVehicleId((uint)vehicle.GetIndex())?.IsLocalControl() == true)
            SendBattleMessageHelper.CmdCreateSmokeArea(parameter.Position, parameter.Duration, parameter.Scale);
    }
}
