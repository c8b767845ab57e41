namespace Vantrel.Core.Replay;

/// <summary>Shows that a unit has a buff, and for how much longer. It changes nothing, and only the replay ends it.</summary>
public sealed class ReplayPresentationBuff : IBuffCaster, IDurationRecycleBuffCaster, IBuffIcon, IBuffTypeIdProvider
{
    /// <summary>For buffs that last until something ends them.</summary>
    public const float NoExpiry = float.MaxValue;

    private string _displayName = "";
    private Texture? _icon;

    public int BuffInstanceId { get; private set; }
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

    /// <param name="instanceId">Tells apart the buffs of one unit.</param>
    /// <param name="type">Gives it name and icon.</param>
    /// <param name="duration">In seconds.</param>
    public void Configure(int instanceId, EBuffTypeId type, float duration)
    {
        (BuffInstanceId, BuffType, Duration, MaxDuration) = (instanceId, type, duration, duration);
        (_displayName, _icon) = (BuffCatalog.ResolveDisplayName(type), BuffCatalog.ResolveIcon(type));
    }

    public string GetBuffDisplayName() => _displayName;
    public void ApplyBuff(IBuffReceiver receiver) { }
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }

    /// <summary>Counts down by itself, or the unit would end it at 0.</summary>
    public void OnQuarterTick(float deltaTime, out bool isDisposed)
    {
        Duration = MathF.Max(0, Duration - deltaTime);
        isDisposed = true;
    }

    public void OnRecycled()
    {
        (_displayName, _icon, BuffInstanceId, BuffType) = ("", null, 0, EBuffTypeId.Unknown);
        Duration = MaxDuration = 0;
    }
}
