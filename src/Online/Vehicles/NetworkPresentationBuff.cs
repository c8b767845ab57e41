namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Shows that a vehicle of another player has a buff. It changes nothing; the buff itself runs in that player's game.</summary>
public sealed class NetworkPresentationBuff : PresentationBuff
{
    /// <summary>For one that should be over by now: word of its end is on the way.</summary>
    private const float MinDuration = 0.1f;

    private Action<NetworkPresentationBuff>? _onContainerRemoved;

    /// <summary>Tells apart the buffs of one vehicle.</summary>
    public int InstanceId { get; private set; }

    /// <param name="instanceId">Its number on the vehicle.</param>
    /// <param name="type">Gives it name and icon.</param>
    /// <param name="expireAtNetworkTime">0 if it has no end.</param>
    /// <param name="networkTime">Now.</param>
    /// <param name="onContainerRemoved">Called when the vehicle shows it no more.</param>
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
