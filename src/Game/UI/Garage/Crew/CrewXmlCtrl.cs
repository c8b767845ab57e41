/*
 * Opens the commander screen and assembles it from a base component, an outfit overlay and a skill
 * overlay, which share one view. Open shows the panel and then has the base component jump to the
 * given commander. CrewXmlComponent gives the parts common helpers for the friendship bar and for
 * skill cards, and CrewPanel_ViewBinding holds the controls that they read and fill.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Commander screen. Raises an event with the player's choice, which the calling screen stores for its vehicle.</summary>
public sealed class CrewXmlCtrl : UIGameComponent
{
    /// <param name="commander">Commander to select first.</param>
    public static void Open(CrewData? commander) =>
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CREW_PANEL, screen => screen.Entity.Get<CrewBaseXmlComponent>()!.JumpTo(commander?.guid));

    public override string GetLoadPath() => "crew_ui.udoc";
    public override int GetUIOrder() => 12;
    /// <summary>
    /// Has to agree with the view type that CrewXmlComponent passes to its base class, through
    /// which the parts reach their controls.
    /// </summary>
    public override Type GetViewType() => typeof(CrewPanel_ViewBinding);

    public override void OnActivate()
    {
        // Read once at activation, so the class does not follow a later change of inGarage.
        ViewResource.root.Classes.Set("g-solid", !GarageManager.Instance.inGarage.Get());
        // Open fetches this component from the entity without a null check, so it must have been
        // added before that callback runs.
        AddChild<CrewBaseXmlComponent>();
        AddChild<CrewSkinXmlComponent>();
        AddChild<CrewSkillXmlComponent>();
    }
}

/// <summary>Part of the commander screen.</summary>
public abstract class CrewXmlComponent : UIChildComponent<CrewXmlCtrl, CrewPanel_ViewBinding>
{
    /// <summary>Shows the current and the maximum friendship.</summary>
    protected static void ShowFriendship(CrewData crew, TextBlock label, Bar bar)
    {
        // At least 1, so that a commander with a maximum of 0 causes no division by zero below.
        // The label then ends in "/ 1".
        int max = Math.Max(1, crew.maxFriendship);
        label.Text = $"{LocalizationManager.Number(crew.GetFriendShip())} / {LocalizationManager.Number(max)}";
        // Only the bar is limited. Friendship 150 of 100 fills it completely, while the label
        // still reads 150 / 100.
        bar.Value = Math.Clamp(crew.GetFriendShip() / max, 0, 1);
    }

    /// <param name="skill">Null for a skill that cannot be read.</param>
    protected static void ShowSkill(Control card, ISkillConfig? skill, bool isLocked)
    {
        // A null skill passes null on to the icon and texts, so its card stays in the list,
        // without name or description, and the cards after it keep their positions.
        card.Part<Icon>("skill-icon").Sprite = UiSprite.Of(skill?.GetSkillIcon());
        card.Part<TextBlock>("skill-name").Text = skill?.GetSkillDisplayName();
        card.Part<TextBlock>("skill-desc").Text = skill?.GetSkillDescription();
        card.Part<Control>("skill-locked").IsVisible = isLocked;
    }
}

/// <summary>
/// The fields hold no control until the view is bound, so use them from OnActivate on and not in a
/// constructor.
/// </summary>
public sealed class CrewPanel_ViewBinding : UdocUIViewResource
{
    public Control Overlay = null!;
    public Button TutorialButton = null!;
    public Button UnassignButton = null!;
    public Button CloseButton = null!;
    public TextBlock ListCountLabel = null!;
    public VirtualizedList CrewList = null!;
    public Control DetailEmpty = null!;
    public Control DetailContent = null!;
    public ScrollViewer DetailScroll = null!;
    public Icon DetailPortrait = null!;
    public TextBlock DetailNameLabel = null!;
    public Button DetailVoiceButton = null!;
    public TextBlock DetailFriendshipLabel = null!;
    public Bar DetailFriendshipFill = null!;
    public TextBlock DetailDescLabel = null!;
    public TextBlock DetailAuthorLabel = null!;
    public Control DetailBonusSection = null!;
    public Panel DetailBonusGrid = null!;
    public Control DetailSkillsSection = null!;
    public Panel DetailSkillsGrid = null!;
    public Button EquipButton = null!;
    public Button SkinButton = null!;
    public Button ShowcaseButton = null!;
    /// <summary>
    /// Each overlay is switched by its own pair of show and hide events, and the list inside is
    /// rebuilt at each show.
    /// </summary>
    public Control SkinOverlay = null!;
    public TextBlock SkinFriendshipLabel = null!;
    public Bar SkinFriendshipFill = null!;
    public Button SkinCloseButton = null!;
    public Panel SkinList = null!;
    public Control SkillOverlay = null!;
    public Button SkillCloseButton = null!;
    public Panel SkillList = null!;
}
