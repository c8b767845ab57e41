namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Shows a buff that runs on another client, without any effect here.</summary>
public sealed class NetworkPresentationBuff : PresentationBuff
{
    /// <summary>Seconds for which a buff is shown that should have ended already: the message about its end is on its way.</summary>
    private const float MinDuration = 0.1f;

    private Action<NetworkPresentationBuff>? _onContainerRemoved;

    /// <summary>Network id, unique among the vehicle's buffs.</summary>
    public int InstanceId { get; private set; }

    /// <param name="instanceId">Network id on the vehicle.</param>
    /// <param name="type">Determines name and icon.</param>
    /// <param name="expireAtNetworkTime">0 for an unlimited buff.</param>
    /// <param name="networkTime">The current time by the server's clock, in seconds.</param>
    /// <param name="onContainerRemoved">Called when the vehicle no longer shows the buff.</param>
    public void Configure(int instanceId, EBuffTypeId type, double expireAtNetworkTime, double networkTime, Action<NetworkPresentationBuff> onContainerRemoved)
    {
        (InstanceId, _onContainerRemoved) = (instanceId, onContainerRemoved);
        Show(type);
        Refresh(expireAtNetworkTime, networkTime);
    }

    public void Refresh(double expireAtNetworkTime, double networkTime) =>
        Duration = MaxDuration = expireAtNetworkTime > 0 ? MathF.Max((float)(expireAtNetworkTime - networkTime), MinDuration) : float.MaxValue;

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => _onContainerRemoved?.Invoke(this);
    public override void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    public override void OnRecycled()
    {
        base.OnRecycled();
        (InstanceId, _onContainerRemoved) = (0, null);
    }
}
