using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A button for each skill that the player can call, with a ring that closes while it comes back. The key calls the first one.</summary>
public sealed class TankUISkillComponent : TankUIComponent, ILateUpdatable
{
    private readonly List<(IPositiveSkill Skill, Ring CoolDown)> _positiveSkillStatus = [];
    private UIPoolComponent _skillPool = null!;

    /// <summary>The skill that a buff is, or that it gives the crew; null for any other buff.</summary>
    public static IPositiveSkill? GetPositiveSkill(IBuffCaster buff) =>
        buff is CrewSkillBuff crew && crew.TryGetSkillInstance(out AbstractSkill? skill) ? skill as IPositiveSkill : buff as IPositiveSkill;

    /// <summary>In the order of the vehicle's buffs. The way back to the player's own vehicle comes first, so that the key leads there.</summary>
    public static IEnumerable<IPositiveSkill> SkillsOf(BaseInitSystem vehicle) =>
        vehicle.VehicleBuffContainer!.GetAllBuffs().Select(GetPositiveSkill).OfType<IPositiveSkill>()
            .OrderBy(static skill => skill is not BackToSourceVehicleSkill);

    public override void OnActivate()
    {
        base.OnActivate();
        _skillPool = new UIPoolComponent(view.skillTemplate);
        RefreshSkills();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        BuffEvent changes = vehicleInitSystem.VehicleBuffContainer!.OnBuffChanged;
        Listen(changes, OnBuffChanged);
        ListenToKey(InputActionManager.Instance.gameControl.Ground.ReleaseMainSkill, _ => _positiveSkillStatus.FirstOrDefault().Skill?.TryReleaseSkill());
    }

    public void LateUpdate(float dt)
    {
        foreach ((IPositiveSkill skill, Ring coolDown) in _positiveSkillStatus)
            coolDown.Amount = MathF.Round(skill.GetCdPercentage(), 2);
    }

    /// <summary>Buffs come and go all the time, and a button must not vanish under a finger for that.</summary>
    private void OnBuffChanged(IBuffCaster buff)
    {
        if (!SkillsOf(vehicleInitSystem).SequenceEqual(_positiveSkillStatus.Select(static status => status.Skill)))
            RefreshSkills();
    }

    private void RefreshSkills()
    {
        _positiveSkillStatus.Clear();
        _skillPool.Clear();
        foreach (IPositiveSkill skill in SkillsOf(vehicleInitSystem))
        {
            var button = (CommonTouchBar)_skillPool.Get();
            button.onPointerDown = () => skill.TryReleaseSkill();
            button.Part<Icon>("Icon").Sprite = UiSprite.Of(skill.GetSkillIcon());
            ToolTip.SetTip(button, skill.GetSkillDisplayName());
            _positiveSkillStatus.Add((skill, button.Part<Ring>("CoolDown")));
        }
    }
}
