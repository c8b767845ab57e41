namespace Vantrel.Core;

/// <summary>Base of active skills: cooldown and voice lines.</summary>
public abstract class AbstractPositiveSkill<T> : AbstractSkill<T>, IPositiveSkill where T : AbstractPositiveSkillConfig
{
    /// <summary>Maximum distance at which the player can aim, in metres.</summary>
    protected const float AimRange = 5000;

    private float _nowCdTime;
    private bool _isSkillReadyVoicePlayed;

    /// <summary>The unit that has the skill; null before the skill is started and after it is stopped.</summary>
    protected BaseInitSystem? Unit { get; private set; }
    /// <summary><see cref="Unit"/> as a vehicle, for skills that only vehicles can have.</summary>
    protected VehicleInitSystem Vehicle => (VehicleInitSystem)Unit!;

    public bool IsInCd() => _nowCdTime < GetCdTime();

    public float GetInitialCdRatio() => Config.initialCdType switch
    {
        EInitialCdType.Ready => 1,
        EInitialCdType.CustomRatio => Config.customInitialCdRatio,
        _ => 0
    };

    public float GetCdPercentage() => IsInCd() ? _nowCdTime / GetCdTime() : 1;

    public float GetCdTime() => Config.coolDownTime;

    public float GetNowCdTime() => _nowCdTime;

    public void CompleteCoolDown(float ratio) => _nowCdTime = GetCdTime() * ratio;

    public Texture? GetSkillIcon() => Config.GetSkillIcon();

    public string GetSkillDisplayName() => Config.GetSkillDisplayName();

    public bool TryReleaseSkill()
    {
        if (IsInCd() || Unit is not { IsDestroyed: false } unit || !TryPrepareSkillPrerequisites())
            return false;

        _nowCdTime = 0;
        _isSkillReadyVoicePlayed = false;
        VtrEventManager.DispatchEvent(new SkillActivatedEvent { entityId = (int)unit.GetIndex(), aimPosition = GetAimPosition(), skillConfig = Config });

        // Speak before the effect, after which the player may be in another vehicle.
        if (Config.hasSkillReleaseVoice)
            Say(Config.skillReleaseVoiceSndxGuid);
        DoSkill();
        return true;
    }

    protected override void StartSkillInternal(IBuffReceiver receiver, T config)
    {
        base.StartSkillInternal(receiver, config);
        Unit = (BaseInitSystem)receiver;
        TickManager.Instance.FixedTick.AddListener(OnTick);
    }

    protected override void StopSkillInternal(IBuffReceiver receiver, bool isInterrupt)
    {
        base.StopSkillInternal(receiver, isInterrupt);
        TickManager.Instance.FixedTick.RemoveListener(OnTick);
        Unit = null;
    }

    /// <summary>Whether the skill can be used now. Also finds its target, if it needs one.</summary>
    protected virtual bool TryPrepareSkillPrerequisites() => true;

    protected abstract void DoSkill();

    /// <summary>Whether the cooldown runs. It may be paused while the last use is active.</summary>
    protected virtual bool CanCoolDown() => true;

    protected virtual Vector3 GetAimPosition() => Vector3.Zero;

    /// <summary>The player's camera, if the player drives this unit.</summary>
    protected Transform? GetPlayerView() => Unit!.IsLocalPlayer() ? CamManager.Instance.GetGameCamera()?.Transform : null;

    private void OnTick()
    {
        if (Unit is not { IsDestroyed: false })
            return;

        if (IsInCd() && CanCoolDown())
            _nowCdTime = MathF.Min(_nowCdTime + Physics.FixedStep, GetCdTime());
        if (!Config.hasSkillReadyVoice || IsInCd() || _isSkillReadyVoicePlayed)
            return;

        _isSkillReadyVoicePlayed = true;
        Say(Config.skillReadyVoiceSndxGuid);
    }

    private void Say(string soundGuid)
    {
        if (Unit!.IsLocalPlayer())
            SndxManager.Instance.AsyncPlayOneShot(new SoundEventRef(soundGuid), Unit.GetPosition());
    }
}
