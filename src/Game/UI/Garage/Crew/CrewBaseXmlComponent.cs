/*
 * Runs the commander list, the selection and the buttons that act on it. OnActivate sorts the
 * commanders, fills the list and connects the buttons; from then on _selected decides both the
 * marked row and the details, and Select refreshes the two together. Equipping or unassigning
 * closes the panel and dispatches CrewChangeEvent. The show events of the skill and skin pages
 * hide the overlay, and their hide events bring it back with fresh data.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>List of commanders, and the details of the selected one.</summary>
public sealed partial class CrewBaseXmlComponent : CrewXmlComponent
{
    private const string CommanderPage = "/manual/mod/77f7e3f4195f1ad5.html";

    private List<CrewData> _crews = [];
    private CrewData? _selected;

    /// <param name="crewGuid">If there is no such commander, the first is selected.</param>
    public void JumpTo(string? crewGuid)
    {
        // Needs the list from OnActivate; before that _crews is empty and nothing is selected.
        Select(_crews.Find(crew => crew.guid == crewGuid) ?? _crews.FirstOrDefault());
        // The row is looked up when the delayed call runs, so it follows the selection of that
        // moment.
        if (_selected is not null)
            view.CrewList.After(0, () => view.CrewList.ScrollIntoView(_crews.IndexOf(_selected)));
    }

    public override void OnActivate()
    {
        // The sort is stable, so commanders of one category keep the order in which GetCrews
        // returned them.
        _crews = [.. CrewManager.Instance.GetCrews().OrderBy(static crew => crew.category, StringComparer.Ordinal)];
        // Set directly, not through Select, so nothing is refreshed here; BindL10n does that.
        _selected = _crews.FirstOrDefault();
        view.CrewList.MakeRow = MakeCrewItem;
        view.CrewList.BindRow = BindCrewItem;
        view.CrewList.ItemsSource = _crews;
        view.ListCountLabel.Text = $"{_crews.Count} / {_crews.Count}";

        string manual = BuildSetting.Get("LinkManual");
        view.TutorialButton.IsVisible = manual.Length > 0;
        // CommanderPage starts with a slash, so trailing ones are trimmed from the base address to
        // avoid doubling them.
        view.TutorialButton.Click += (_, _) => WebViewManager.Instance.OpenURL(manual.TrimEnd('/') + CommanderPage);
        view.CloseButton.Click += static (_, _) => Close();
        view.UnassignButton.Click += static (_, _) => Choose(null);
        view.EquipButton.Click += (_, _) => Choose(_selected);
        view.SkinButton.Click += (_, _) => VtrEventManager.DispatchEvent(new CrewShowSkinUIEvent { CrewData = _selected });
        view.ShowcaseButton.Click += (_, _) => OnShowcaseClicked();
        view.DetailVoiceButton.Click += (_, _) => OnVoiceClicked();
    }

    public override void BindL10n() => Refresh();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CrewShowSkinUIEvent>(_ => view.Overlay.IsVisible = false);
        Listen<CrewShowSkillUIEvent>(_ => view.Overlay.IsVisible = false);
        Listen<CrewHideSkinUIEvent>(_ => RefreshFromChild());
        Listen<CrewHideSkillUIEvent>(_ => RefreshFromChild());
    }

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.CREW_PANEL);

    private static void Choose(CrewData? commander)
    {
        // A null commander stands for unassigning.
        Close();
        VtrEventManager.DispatchEvent(new CrewChangeEvent { CrewData = commander });
    }

    /// <summary>Returns from the skill or skin page, where the player may have made a change.</summary>
    private void RefreshFromChild()
    {
        view.Overlay.IsVisible = true;
        // Select would return early here, as the commander is still the same and only its data may
        // have changed.
        Refresh();
    }

    private void Select(CrewData? crew)
    {
        if (crew == _selected)
            return;

        _selected = crew;
        Refresh();
        // Goes back to the top just for a new commander; a plain Refresh keeps the scroll
        // position.
        view.DetailScroll.Offset = default;
    }

    private void Refresh()
    {
        view.CrewList.RefreshRows();
        RefreshDetail();
    }

    private Control MakeCrewItem()
    {
        Control row = ctrl.GetTemplate("tpl-crew-item")!.Clone();
        // Rows are reused, so the commander is read from Tag on the click, not captured when the
        // row is made.
        UDocUIUtil.OnClick(row, () => Select((CrewData?)row.Tag));
        return row;
    }

    private void BindCrewItem(Control row, int index)
    {
        CrewData crew = _crews[index];
        row.Tag = crew;
        row.Classes.Set("g-selected", crew == _selected);
        row.Part<TextBlock>("crew-name").Text = crew.crewName.GetDisplayName();
        row.Part<Icon>("crew-avatar").ShowPortrait(crew);
        ShowFriendship(crew, row.Part<TextBlock>("crew-friendship"), row.Part<Bar>("crew-friendship-fill"));

        Panel tags = row.Part<Panel>("crew-skill-tags");
        // A reused row still holds the tags of the commander it showed before.
        tags.Children.Clear();
        foreach (SerializableBuffCaster buff in BuffTexts.Resolve(crew.GetBuffRefs()))
            AddTag(tags, buff is ISkillConfig ? buff.GetBuffDisplayName() : $"{buff.GetBuffDisplayName()} {BuffTexts.Percent(buff)}", isLocked: false);
        foreach (Level level in LevelsOf(crew))
        {
            // Falls back to the level's first skill if the picked one could not be read, and adds
            // no tag if that is null too. Skills[0] exists because LevelsOf skips empty levels.
            if ((level.Shown ?? level.Skills[0].Skill) is { } skill)
                AddTag(tags, skill.GetSkillDisplayName(), level.IsLocked);
        }
    }

    private void AddTag(Panel tags, string text, bool isLocked)
    {
        Control tag = ctrl.GetTemplate("tpl-skill-tag")!.CloneInto(tags);
        tag.Classes.Set("cw-list-skill-tag--locked", isLocked);
        tag.Part<TextBlock>("tag-label").Text = text;
    }

    private void OnShowcaseClicked()
    {
        var showcase = new ShowcaseGameMode();
        // Must be set before the mode starts, as the showcase screen reads it on activation.
        showcase.crewData.Set(_selected);
        Close();
        GameModeManager.Instance.StartGameMode(showcase);
    }

    /// <summary>Plays the commander's own voice, regardless of the settings.</summary>
    private void OnVoiceClicked()
    {
        CrewVoiceManager.Instance.Initialize(NationType.GB, _selected, isForce: true);
        CrewVoiceManager.Instance.PlayVoice(CrewVoiceManager.CrewVoiceType.ArmorPierced, forcePlay: true);
    }
}
