/*
 * Fills an overlay of the commander screen with one button per skill from the show event, and
 * stores the one that the player picks. Opening and closing both run through events: the close
 * button and a pick dispatch the hide event, and the listener from AddListeners then hides the
 * overlay.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Skills of one level of a commander, from which the player selects one.</summary>
public sealed class CrewSkillXmlComponent : CrewXmlComponent
{
    public override void OnActivate() => view.SkillCloseButton.Click += static (_, _) => Hide();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CrewShowSkillUIEvent>(HandleShowSkillUIEvent);
        Listen<CrewHideSkillUIEvent>(_ => view.SkillOverlay.IsVisible = false);
    }

    private static void Hide() => VtrEventManager.FastDispatchEvent<CrewHideSkillUIEvent>();

    private static void Pick(string crewGuid, int upgradeIndex, int skillIndex)
    {
        AchievementManager.Instance.SetCommanderSkillIndex(crewGuid, upgradeIndex, skillIndex);
        AchievementManager.Instance.SaveStorage();
        VtrEventManager.DispatchEvent(new CrewSkillChangedEvent { CrewGuid = crewGuid });
        Hide();
    }

    private void HandleShowSkillUIEvent(CrewShowSkillUIEvent request)
    {
        (string guid, int level) = (request.CrewGuid, request.UpgradeIndex);
        // For an unknown commander, crew stays null. The null comparisons below then yield false,
        // so the skills appear locked and unselected.
        CrewManager.Instance.TryGetCrew(guid, out CrewData? crew);
        view.SkillList.Children.Clear();
        foreach ((int index, (ISkillConfig? skill, int requirement)) in request.Skills.Index())
        {
            bool isOpen = crew?.GetFriendShip() >= requirement;
            var card = (Button)ctrl.GetTemplate("tpl-skill-item")!.CloneInto(view.SkillList);
            ShowSkill(card, skill, isLocked: !isOpen);
            card.Part<TextBlock>("skill-friendship").Text = $"{requirement}";
            card.Classes.Set("g-selected", index == crew?.GetPickedSkill(level));
            card.IsHitTestVisible = isOpen;
            // Stores the position in request.Skills, the same number that is compared with
            // GetPickedSkill above. Reordering that list would change what a stored index means.
            card.Click += (_, _) => Pick(guid, level, index);
        }

        view.SkillOverlay.IsVisible = true;
    }
}
