using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// The plate of one unit. It compares what it shows with what the unit's <see cref="Identity"/> says and writes only the
/// difference, because there are many plates and every write costs.
/// </summary>
public sealed class NameplateItem : WorldUIItem
{
    private const float DamageShowDuration = 3, InfoShowDuration = 2, TacticShowDuration = 10;
    private const float DamagePopDuration = 0.15f, DamagePopScale = 1.35f;
    private const float DestroyedPopDuration = 0.22f, DestroyedPopScale = 2;

    /// <summary>Start and end of the animation in which the bar of lost hit points catches up, in seconds.</summary>
    private const float FadeAnimDelay = 0.5f, FadeAnimEnd = 1;

    private readonly ScaleTransform _hpFill = new(), _hpFade = new(), _damagePop = new(), _destroyedPop = new();
    private Control _root = null!, _body = null!, _names = null!, _text = null!, _damage = null!, _revenge = null!, _fixTrack = null!, _destroyed = null!;
    private TextBlock _damageText = null!, _info = null!, _tactic = null!, _nick = null!, _rank = null!, _vehicle = null!, _hpCurrent = null!, _hpMaximum = null!;

    private float _namesOpacity = 1;
    private Avalonia.Size _fullSize;
    private AppliedState _applied = AppliedState.Invalid;
    private float _fadeFrom, _fadeTarget, _fadeStart;
    private bool _fadeAnimating;
    private float _damagePopStart = float.MinValue, _destroyedStart = float.MinValue;
    private bool _damagePopping, _destroyedPopping, _destroyedDeclined;

    /// <summary>Optional elements of a plate.</summary>
    [Flags]
    private enum Elements
    {
        None = 0, Damage = 1, Info = 2, Tactic = 4, Revenge = 8, FixTrack = 16, Enemy = 32, Destroyed = 64,

        /// <summary>When one of these appears, the plate moves above the others.</summary>
        Front = Damage | Info | Tactic | Destroyed
    }

    public WorldUIFollow Follow;

    /// <summary>Whether this vehicle's player is marked as a target for revenge.</summary>
    public bool RevengeOn { get; set; }

    /// <summary>Falls from 1 to 0 while the plate has to fade, and rises again afterwards.</summary>
    public float DeclutterOpacity { get; set; } = 1;

    /// <summary>Whether the plate's space was free in the last frame.</summary>
    public bool IsUnobstructed
    {
        get;
        set
        {
            if (field == value)
                return;

            field = value;
            Holder.ZIndex = value ? 1 : 0;
        }
    }

    /// <summary>Whether the plate shows its hit points without names. A new plate is shortened once the layout has measured its full size.</summary>
    public bool IsShort
    {
        get;
        set
        {
            if (field == value || value && !_text.IsMeasureValid)
                return;

            _fullSize = NameSize;
            field = value;
            _text.IsVisible = !value;
        }
    }

    /// <summary>Size of names, hit points and pointer, which start at the lower edge. Includes the names while the plate is short.</summary>
    public Avalonia.Size NameSize => IsShort ? _fullSize : _body.Bounds.Size;

    /// <summary>Fades names and hit points: an enemy's plate that gives way keeps its pointer.</summary>
    public void FadeNames(float opacity)
    {
        if (opacity != _namesOpacity)
            _names.Opacity = _namesOpacity = opacity;
    }

    /// <summary>Brings the plate up to date.</summary>
    /// <returns>True if the plate should now be drawn above the others, as after a hit.</returns>
    public bool Sync(Identity identity, float now, NameplateStyle style)
    {
        bool comesToFront = ApplyDiff(identity, new AppliedState(ComputeElementFlags(identity, now, style),
            identity.NameVersion, identity.HpVersion, identity.DamageVersion, identity.InfoVersion, identity.TacticVersion), now, style);
        TickAnimations(now, style);
        return comesToFront;
    }

    /// <summary>Starts the animation for a destroyed vehicle.</summary>
    /// <returns>False if the plate was not visible at that moment. It then stays hidden.</returns>
    public bool TryBeginDestroyed(Identity identity, float now, NameplateStyle style)
    {
        if (_destroyedStart > float.MinValue)
            return true;

        if (_destroyedDeclined || !Shown)
        {
            _destroyedDeclined = true;
            return false;
        }

        _destroyedStart = now;
        _destroyedPopping = true;
        if (style.HpBar && identity.CurrentHP > 0)
        {
            _hpFill.ScaleX = 0;
            BeginFade(now);
            _fadeTarget = 0;
        }

        return true;
    }

    protected override void OnBuilt()
    {
        _root = Holder.Part<Control>("plate-root");
        _body = Holder.Part<Control>("plate-body");
        _names = Holder.Part<Control>("plate-names");
        _text = Holder.Part<Control>("plate-text");
        _damage = Holder.Part<Control>("plate-damage");
        _damageText = Holder.Part<TextBlock>("plate-damage-text");
        _info = Holder.Part<TextBlock>("plate-info");
        _tactic = Holder.Part<TextBlock>("plate-tactic");
        _nick = Holder.Part<TextBlock>("plate-nick");
        _rank = Holder.Part<TextBlock>("plate-rank");
        _vehicle = Holder.Part<TextBlock>("plate-vehicle");
        _hpCurrent = Holder.Part<TextBlock>("plate-hp-current");
        _hpMaximum = Holder.Part<TextBlock>("plate-hp-maximum");
        _revenge = Holder.Part<Control>("plate-revenge");
        _fixTrack = Holder.Part<Control>("plate-fixtrack");
        _destroyed = Holder.Part<Control>("plate-destroyed");
        Holder.Part<Control>("plate-hp-fill").RenderTransform = _hpFill;
        Holder.Part<Control>("plate-hp-fade").RenderTransform = _hpFade;
        _damage.RenderTransform = _damagePop;
        _destroyed.RenderTransform = _destroyedPop;
    }

    protected override void OnBind()
    {
        RevengeOn = false;
        DeclutterOpacity = 1;
        IsUnobstructed = true;
        IsShort = false;
        Follow.Reset();
        _applied = AppliedState.Invalid;
        _fadeAnimating = false;
        _damagePopStart = _destroyedStart = float.MinValue;
        _damagePopping = _destroyedPopping = _destroyedDeclined = false;
        SetScale(_damagePop, 1);
        SetScale(_destroyedPop, 1);
    }

    private static float HpRatioOf(int hp, int initialHp) => Math.Clamp((float)hp / Math.Max(initialHp, 1), 0, 1);

    private static void SetScale(ScaleTransform transform, float scale) => transform.ScaleX = transform.ScaleY = scale;

    private Elements ComputeElementFlags(Identity identity, float now, NameplateStyle style)
    {
        var shown = Elements.None;
        Add(Elements.Damage, style.Damage && identity.DamageVersion > 0 && now - identity.LastDamageTime < DamageShowDuration);
        Add(Elements.Revenge, RevengeOn);
        Add(Elements.Enemy, identity.IsEnemy);
        Add(Elements.Destroyed, identity.isDestroyed);
        if (!identity.isDestroyed)
        {
            Add(Elements.Info, !string.IsNullOrEmpty(identity.InfoText) && now - identity.InfoSetTime < InfoShowDuration);
            Add(Elements.Tactic, identity.TacticVersion > 0 && now - identity.TacticSetTime < TacticShowDuration);
            Add(Elements.FixTrack, identity.IsFixingTrack);
        }

        return shown;

        void Add(Elements element, bool isShown) => shown |= isShown ? element : Elements.None;
    }

    private bool ApplyDiff(Identity identity, in AppliedState next, float now, NameplateStyle style)
    {
        AppliedState old = _applied.NameVersion == next.NameVersion ? _applied : AppliedState.Invalid;
        _applied = next;
        bool isFirst = old.IsInvalid;
        Elements changed = isFirst ? (Elements)~0 : old.Shown ^ next.Shown;
        if (changed != Elements.None)
            ApplyElements(next.Shown, changed, style);

        if (next.NameVersion != old.NameVersion)
        {
            _nick.Text = identity.OwnerName;
            _rank.Text = identity.RankText;
            _vehicle.Text = identity.VehicleName;
        }

        if (style.HpBar && next.HpVersion != old.HpVersion)
            ApplyHp(identity, now, style, isFirst);
        if (style.Damage && next.DamageVersion != old.DamageVersion && next.DamageVersion > 0)
        {
            _damageText.Text = $"-{identity.AccumulatedDamage}";
            _damagePopStart = now;
            _damagePopping = !isFirst;
        }

        if (next.InfoVersion != old.InfoVersion)
            _info.Text = identity.InfoText;
        if (next.TacticVersion != old.TacticVersion && next.TacticVersion > 0)
            _tactic.Text = LocalizationManager.Get(identity.TacticAction.ToString());
        return !isFirst && ((next.Shown & ~old.Shown & Elements.Front) != Elements.None || next.HpVersion != old.HpVersion);
    }

    private void ApplyElements(Elements shown, Elements changed, NameplateStyle style)
    {
        if (changed.HasFlag(Elements.Enemy))
        {
            _root.Classes.Set("gmn-enemy", shown.HasFlag(Elements.Enemy));
            _root.Classes.Set("gmn-friend", !shown.HasFlag(Elements.Enemy));
        }

        Apply(Elements.Damage, _damage);
        Apply(Elements.Info, _info);
        Apply(Elements.Tactic, _tactic);
        Apply(Elements.Revenge, _revenge);
        Apply(Elements.FixTrack, _fixTrack);
        Apply(Elements.Destroyed, _destroyed);
        if (changed.HasFlag(Elements.Destroyed))
        {
            _root.Classes.Set("gmn-destroyed", shown.HasFlag(Elements.Destroyed));
            if (shown.HasFlag(Elements.Destroyed) && style.HpText)
                _hpCurrent.Text = "0";
        }

        void Apply(Elements flag, Control element)
        {
            if (changed.HasFlag(flag))
                element.IsVisible = shown.HasFlag(flag);
        }
    }

    private void ApplyHp(Identity identity, float now, NameplateStyle style, bool isFirst)
    {
        float ratio = HpRatioOf(identity.CurrentHP, identity.InitialHP);
        _hpFill.ScaleX = ratio;
        if (style.HpText)
        {
            _hpCurrent.Text = StringManager.Instance.GetString(identity.CurrentHP);
            _hpMaximum.Text = StringManager.Instance.GetString(identity.InitialHP);
        }

        _fadeTarget = ratio;
        if (isFirst)
            _hpFade.ScaleX = ratio;
        else if (!_fadeAnimating)
            BeginFade(now);
    }

    /// <summary>
    /// Starts the animation of the lost hit points. Begins at the bar's current length, not at the previous hit points, as a killing hit can
    /// report two changes.
    /// </summary>
    private void BeginFade(float now)
    {
        _fadeFrom = (float)_hpFade.ScaleX;
        _fadeStart = now;
        _fadeAnimating = true;
    }

    private void TickAnimations(float now, NameplateStyle style)
    {
        if (style.HpBar && _fadeAnimating)
        {
            float elapsed = now - _fadeStart;
            _fadeAnimating = elapsed <= FadeAnimEnd;
            float fraction = Math.Clamp((elapsed - FadeAnimDelay) / (FadeAnimEnd - FadeAnimDelay), 0, 1);
            if (fraction > 0)
                _hpFade.ScaleX = _fadeFrom + fraction * (_fadeTarget - _fadeFrom);
        }

        if (_damagePopping)
            _damagePopping = Pop(_damagePop, now - _damagePopStart, DamagePopDuration, DamagePopScale);
        if (_destroyedPopping)
            _destroyedPopping = Pop(_destroyedPop, now - _destroyedStart, DestroyedPopDuration, DestroyedPopScale);
    }

    /// <returns>False when the animation is over.</returns>
    private static bool Pop(ScaleTransform transform, float elapsed, float duration, float scale)
    {
        SetScale(transform, 1 + (scale - 1) * (1 - Math.Clamp(elapsed / duration, 0, 1)));
        return elapsed < duration;
    }

    /// <summary>The state that the elements show at present.</summary>
    private readonly record struct AppliedState(Elements Shown, int NameVersion, int HpVersion, int DamageVersion, int InfoVersion, int TacticVersion)
    {
        public static readonly AppliedState Invalid = new((Elements)(-1), int.MinValue, int.MinValue, int.MinValue, int.MinValue, int.MinValue);

        public bool IsInvalid => (int)Shown < 0;
    }
}
