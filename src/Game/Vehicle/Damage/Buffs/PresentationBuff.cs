namespace Vantrel.Core;

/// <summary>Shows that a unit has a buff, without any effect: the real buff runs on another client, or ran in a recorded battle.</summary>
public abstract class PresentationBuff : StatusBuff, IDurationRecycleBuffCaster, IBuffIcon, IBuffTypeIdProvider
{
    private string _displayName = "";

    public EBuffTypeId BuffType { get; private set; }
    public EBuffTypeId BuffTypeId => BuffType;
    public float Duration { get; set; }
    public float MaxDuration { get; set; }

    /// <summary>True, since this buff ends with the real one.</summary>
    public bool OutlivesUnit => true;

    public Texture? IconSprite { get; private set; }
    public Color IconColor => Color.White;

    public override string GetBuffDisplayName() => _displayName;
    public abstract void OnQuarterTick(float deltaTime, out bool isDisposed);

    public virtual void OnRecycled()
    {
        (_displayName, IconSprite, BuffType) = ("", null, EBuffTypeId.Unknown);
        Duration = MaxDuration = 0;
    }

    /// <param name="type">Determines name and icon.</param>
    protected void Show(EBuffTypeId type) => (BuffType, _displayName, IconSprite) = (type, BuffCatalog.ResolveDisplayName(type), BuffCatalog.ResolveIcon(type));
}
