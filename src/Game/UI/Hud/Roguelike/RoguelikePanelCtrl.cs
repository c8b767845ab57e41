/*
 * Sets up the screen of a roguelike run and the base class that its two children share.
 * RoguelikeHudComponent shows the progress and RoguelikeBuffSelectionComponent the choices; both
 * work on the same view. For their cards they call AddUpgrade or AddPart, which pick the texts and
 * the picture and leave cloning and filling the template to AddCard. ShowOverlay ties the
 * visibility of an overlay to the release of the pointer.
 */
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Screen of a roguelike run: its progress, and the cards to choose from.</summary>
public sealed class RoguelikePanelCtrl : UIGameComponent
{
    public override string GetLoadPath() => "roguelike_ui.udoc";

    /// <summary>Above the battle HUD.</summary>
    public override int GetUIOrder() => 24;
    public override Type GetViewType() => typeof(RoguelikePanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        AddChild<RoguelikeHudComponent>();
        AddChild<RoguelikeBuffSelectionComponent>();
    }
}

/// <summary>Part of the roguelike screen. No unsubscribing: the view is rebuilt for each run.</summary>
public abstract class RoguelikeXmlComponent : UIChildComponent<RoguelikePanelCtrl, RoguelikePanel_ViewBinding>
{
    /// <summary>
    /// Looked up on each use, and null whenever the current mode isn't a roguelike one, so callers
    /// have to check it.
    /// </summary>
    protected static IRoguelikeGameMode? Mode => GameModeManager.Instance.GetGameMode() as IRoguelikeGameMode;

    /// <summary>Shows an upgrade in a clone of a template, which takes the colour of its rarity.</summary>
    protected Control AddUpgrade(string template, Panel parent, RoguelikeBuffDefinition card)
    {
        // Serves as both text key and style class. A crew skill ignores its own rarity: it reads
        // "Roguelike_CrewSkill" and gets the class "rl-rarity-crewskill".
        string rarity = card.IsCrewSkill ? "CrewSkill" : $"{card.Rarity}";
        Control item = AddCard(template, parent, rarity, LocalizationManager.Get($"Roguelike_{rarity}"), card.GetDisplayName(), card.GetDescription(), card.IsCrewSkill ? "" : card.GetAmount());

        Icon picture = item.Part<Icon>("card-thumbnail");
        // The icon of a skill wins; an upgrade without one uses the geometry named after its
        // BuffType in the view's resources. A new BuffType without a skill icon therefore needs
        // such a resource.
        if (card.Skill?.GetSkillIcon() is { } skill)
            picture.Sprite = UiSprite.Of(skill);
        else
            picture.Data = (Geometry?)view.root.FindResource($"Upgrade{card.BuffType}");
        return item;
    }

    /// <summary>Shows a vehicle part in a clone of a template.</summary>
    protected Control AddPart(string template, Panel parent, RoguelikePartDefinition part)
    {
        // Parts have no rarity, so the category takes that place on the card, under the fixed
        // style "rl-rarity-part". The amount stays empty.
        Control item = AddCard(template, parent, "Part", part.GetCategoryName(), part.GetDisplayName(), $"{LocalizationManager.Get("Rank")} {part.PartData.rank.ToRomanDisplay()}", "");
        Icon picture = item.Part<Icon>("card-thumbnail");
        (picture.Sprite, picture.Tint) = (UiSprite.Of(part.PartData.icon), Brushes.White);
        return item;
    }

    private Control AddCard(string template, Panel parent, string kind, string rarity, string name, string description, string amount)
    {
        Control item = RootUI.GetTemplate(template)!.CloneInto(parent);
        item.Classes.Add($"rl-rarity-{kind.ToLowerInvariant()}");
        Write("card-rarity", rarity);
        Write("card-name", name);
        Write("card-desc", description);
        Write("card-amount", amount);
        return item;

        // A template may lack some of these elements: the assignment is skipped when the element
        // isn't found. The name parameter hides the outer one, which is the card's title.
        void Write(string name, string text) => UDocUIUtil.FindElement<TextBlock>(item, name)?.Text = text;
    }

    /// <summary>Shows or hides an overlay. The pointer is free while it is open.</summary>
    protected void ShowOverlay(Control overlay, bool isShown)
    {
        overlay.IsVisible = isShown;
        // The component itself is the key of the request, so the upgrade list and the selection
        // each hold their own. Hiding also runs while listeners are being removed, when the
        // manager may already be gone, hence the check on that branch only.
        if (isShown)
            MouseLockManager.Instance.AddUnLock(this);
        else if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }
}

public sealed class RoguelikePanel_ViewBinding : UdocUIViewResource
{
    public Control WaveBar = null!;
    public TextBlock WaveLabel = null!;
    public TextBlock BuffCountLabel = null!;
    public TextBlock LifeLabel = null!;
    public Bar ProgressFill = null!;
    public TextBlock ProgressLabel = null!;

    public Control BuffListOverlay = null!;
    public Panel BuffListItems = null!;
    public Control BuffListEmptyLabel = null!;
    public Button BuffListCloseButton = null!;

    public Control SelectionOverlay = null!;
    public TextBlock SelectionTitleLabel = null!;
    public TextBlock SelectionSubtitleLabel = null!;
    /// <summary>
    /// The order of the children matters: the selection uses a card's index here to highlight it
    /// and to find its action.
    /// </summary>
    public Panel CardContainer = null!;
    public Button ConfirmButton = null!;
    public Button SkipButton = null!;
}
