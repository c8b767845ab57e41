namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Shows that a vehicle of another player has a buff. It changes nothing; the buff itself runs in that player's game.</summary>
public sealed class NetworkPresentationBuff : IBuffCaster, IDurationRecycleBuffCaster, IBuffIcon, IBuffTypeIdProvider
{
    /// <summary>For one that should be over by now: word of its end is on the way.</summary>
    private const float ShortestTime = 0.1f;

    private string _displayName = "";
    private Texture? _icon;
    private Action<NetworkPresentationBuff>? _onContainerRemoved;

    /// <summary>Tells apart the buffs of one vehicle.</summary>
    public int InstanceId { get; private set; }
    public EBuffTypeId BuffType { get; private set; }
    public EBuffTypeId BuffTypeId => BuffType;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }
    public Texture? IconSprite => _icon;
    public Color IconColor => Color.White;
    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    /// <param name="instanceId">Its number on the vehicle.</param>
    /// <param name="type">Gives it name and icon.</param>
    /// <param name="expireAtNetworkTime">0 if it has no end.</param>
    /// <param name="networkTime">Now.</param>
    /// <param name="onContainerRemoved">Called when the vehicle shows it no more.</param>
    public void Configure(int instanceId, EBuffTypeId type, double expireAtNetworkTime, double networkTime, Action<NetworkPresentationBuff> onContainerRemoved)
    {
        (InstanceId, BuffType, _onContainerRemoved) = (instanceId, type, onContainerRemoved);
        (_displayName, _icon) = (BuffCatalog.ResolveDisplayName(type), BuffCatalog.ResolveIcon(type));
        Refresh(expireAtNetworkTime, networkTime);
    }

    public void Refresh(double expireAtNetworkTime, double networkTime) =>
        Duration = MaxDuration = expireAtNetworkTime > 0 ? MathF.Max((float)(expireAtNetworkTime - networkTime), ShortestTime) : float.MaxValue;

    public string GetBuffDisplayName() => _displayName;
    public void ApplyBuff(IBuffReceiver receiver) { }
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => _onContainerRemoved?.Invoke(this);
    public void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

    public void OnRecycled()
    {
        (_displayName, _icon, _onContainerRemoved) = ("", null, null);
        (InstanceId, BuffType) = (0, EBuffTypeId.Unknown);
        Duration = MaxDuration = 0;
    }
}
