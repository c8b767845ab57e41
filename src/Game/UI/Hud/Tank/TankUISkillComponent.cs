using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A button for each active skill, with a ring that shows its cooldown. The key triggers the first one.</summary>
public sealed class TankUISkillComponent : TankUIComponent, ILateUpdatable
{
    private readonly List<(IPositiveSkill Skill, Ring CoolDown)> _positiveSkillStatus = [];
    private UIPoolComponent _skillPool = null!;

    /// <summary>The skill in a buff: the buff itself or the crew skill that it grants; null for any other buff.</summary>
    public static IPositiveSkill? GetPositiveSkill(IBuffCaster buff) =>
        buff is CrewSkillBuff crew && crew.TryGetSkillInstance(out AbstractSkill? skill) ? skill as IPositiveSkill : buff as IPositiveSkill;

    /// <summary>
    /// The vehicle's active skills, in the order of its buffs. But the skill that returns the player to his own vehicle comes first, so that
    /// the key triggers this one.
    /// </summary>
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

    /// <summary>
    /// Rebuilds the buttons only if the skills changed: buffs come and go all the time, and a button must not vanish under a finger.
    /// </summary>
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
