/*
 * Fills the detail pane for the commander in _selected, and works out the skill levels that the
 * list rows show as tags too. RefreshDetail writes the texts, portrait and button visibility, then
 * BuildDetailSkills rebuilds both grids from the commander's buffs and from LevelsOf. A click on a
 * level's card dispatches CrewShowSkillUIEvent with that level's index and skills.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

// Details of the selected commander.
public sealed partial class CrewBaseXmlComponent
{
    /// <summary>Skill levels that offer any skills.</summary>
    private static IEnumerable<Level> LevelsOf(CrewData crew)
    {
        // The index counts empty levels too, since GetPickedSkill and the skill event expect the
        // position in the full list. Levels with 2, 0 and 3 skills give the indices 0 and 2.
        foreach ((int index, UpgradableSkillContent content) in crew.GetUpgradableSkillContents().Index())
        {
            if (content.skills.Length == 0)
                continue;

            (ISkillConfig? Skill, int Requirement)[] skills = [.. content.skills.Select(
                static entry => entry.crewSkillRef.TryGetStatic(out CrewSkillBuff? skill) ? (skill, entry.friendshipRequirement) : ((ISkillConfig?)null, 0))];
            // A negative pick means that the level is locked: -1 shows skills[0] as locked, while
            // 1 shows the second skill as unlocked. Skills that cannot be read stay in the array
            // as null, so that the picked index still fits.
            int picked = crew.GetPickedSkill(index);
            yield return new Level(index, skills, skills[Math.Max(0, picked)].Skill, IsLocked: picked < 0);
        }
    }

    private void RefreshDetail()
    {
        view.DetailContent.IsVisible = _selected is not null;
        view.DetailEmpty.IsVisible = _selected is null;
        if (_selected is not { } crew)
            return;

        view.DetailNameLabel.Text = crew.crewName.GetDisplayName();
        view.DetailDescLabel.Text = crew.crewDescription.GetDisplayName();
        view.DetailPortrait.ShowPortrait(CrewManager.Instance.AsyncLoadInGameAvatar(crew));
        ShowFriendship(crew, view.DetailFriendshipLabel, view.DetailFriendshipFill);
        view.DetailAuthorLabel.Text = crew.GetLoadedBundleInfo() is { } package && !package.IsEmpty() ? package.GetDisplayName() : null;
        view.DetailAuthorLabel.IsVisible = view.DetailAuthorLabel.Text is not null;
        BuildDetailSkills(crew);

        view.SkinButton.IsVisible = crew.skinContents.Count > 0 && !GameDataManager.isSupervisedVersion;
        // Uses the same character test as the showcase's own list, so a commander opened from here
        // also appears there.
        view.ShowcaseButton.IsVisible = GarageManager.Instance.inGarage.Get() && ShowcaseGameMode.CharacterOf(crew) is not null;
        view.DetailVoiceButton.IsVisible = CrewVoiceManager.Instance.FindVoiceByGuid(crew.specialCrewVoiceGuid) is not null;
    }

    private void BuildDetailSkills(CrewData crew)
    {
        // The pane is rebuilt on each refresh, so old entries must go first or they would pile up.
        view.DetailBonusGrid.Children.Clear();
        view.DetailSkillsGrid.Children.Clear();
        foreach (SerializableBuffCaster buff in BuffTexts.Resolve(crew.GetBuffRefs()))
        {
            // Buffs that are skills become fixed cards; others go to the bonus grid, unless both
            // their name and their amount are empty.
            if (buff is ISkillConfig skill)
                AddSkillCard(skill, isLocked: false, onClicked: null);
            else if (buff.GetBuffDisplayName().Length + BuffTexts.Percent(buff).Length > 0)
                AddBonusItem(buff);
        }

        foreach (Level level in LevelsOf(crew))
            AddSkillCard(level.Shown, level.IsLocked, () => VtrEventManager.DispatchEvent(new CrewShowSkillUIEvent { CrewGuid = crew.guid, UpgradeIndex = level.Index, Skills = level.Skills }));
        // Must follow both loops, because a section is hidden when its grid received nothing.
        view.DetailBonusSection.IsVisible = view.DetailBonusGrid.Children.Count > 0;
        view.DetailSkillsSection.IsVisible = view.DetailSkillsGrid.Children.Count > 0;
    }

    private void AddBonusItem(SerializableBuffCaster buff)
    {
        Control item = ctrl.GetTemplate("tpl-bonus-item")!.CloneInto(view.DetailBonusGrid);
        item.Part<TextBlock>("bonus-name").Text = buff.GetBuffDisplayName();
        item.Part<TextBlock>("bonus-value").Text = BuffTexts.Percent(buff);
    }

    /// <param name="onClicked">Null for a skill that cannot be exchanged.</param>
    private void AddSkillCard(ISkillConfig? skill, bool isLocked, Action? onClicked)
    {
        var card = (Button)ctrl.GetTemplate("tpl-detail-skill-card")!.CloneInto(view.DetailSkillsGrid);
        ShowSkill(card, skill, isLocked);
        // Without a callback the card takes no pointer input and hides its exchange sign.
        card.IsHitTestVisible = card.Part<Control>("skill-exchange").IsVisible = onClicked is not null;
        card.Click += (_, _) => onClicked?.Invoke();
    }

    /// <param name="Shown">The skill that is active in battles; the first one if the level is locked.</param>
    private sealed record Level(int Index, (ISkillConfig? Skill, int Requirement)[] Skills, ISkillConfig? Shown, bool IsLocked);
}
