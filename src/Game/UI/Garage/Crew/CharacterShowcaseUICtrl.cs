/*
 * Connects the showcase screen to the running ShowcaseGameMode, whose crewData value decides which
 * commander is shown. A click on a portrait sets crewData, and the listener from AddListeners then
 * calls RefreshInfo, which writes the texts and binds the rows again so that the mark moves.
 * Without a mode the portraits are still listed, but drags and clicks do nothing.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>The screen over the showcase: a drag turns the commander, a click on a portrait at the side shows another commander.</summary>
public sealed class CharacterShowcaseUICtrl : CanvasGameComponent
{
    /// <summary>The running showcase; null if a script has opened this screen without one.</summary>
    private ShowcaseGameMode? _mode;

    private CharacterShowcasePanel_UIViewResource view => (CharacterShowcasePanel_UIViewResource)ViewResource;

    public override string GetLoadPath() => "charactershowcase.ui";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(CharacterShowcasePanel_UIViewResource);

    public override void OnActivate()
    {
        GameModeManager.Instance.TryGetGameMode(out _mode);
        view.touch.onDrag = delta => _mode?.SetDrag(delta.X);
        view.close.Click += (_, _) => Close();

        // Leaves out commanders that have no character to show. Rows are bound by their index in
        // this array, so it must be the same one that the list gets as its source.
        CrewData[] crews = [.. CrewManager.Instance.GetCrews().Where(static crew => ShowcaseGameMode.CharacterOf(crew) is not null)];
        view.avatarScroller.MakeRow = MakeCell;
        view.avatarScroller.BindRow = (cell, index) => Configure(cell, crews[index]);
        view.avatarScroller.ItemsSource = crews;
        // Shows the commander that was set before the screen opened, as the crew panel does before
        // it starts the mode.
        RefreshInfo(null, _mode?.crewData.Get());
    }

    public override void AddListeners()
    {
        Listen(_mode?.crewData, RefreshInfo);
    }

    private void Close()
    {
        // With a running showcase the mode itself must end; removing just the screen would leave
        // it running.
        if (_mode is null)
            UIManager.Instance.RemoveUI(UIEnum.CHARACTER_SHOW_CASE_UI);
        else
            GameModeManager.Instance.ExitGameMode();
    }

    private Control MakeCell()
    {
        var cell = (Button)view.avatarCell.Clone();
        // Reads Tag at the time of the click, because Configure may since have given the cell to
        // another commander.
        cell.Click += (_, _) => _mode?.crewData.Set((CrewData?)cell.Tag);
        return cell;
    }

    private void Configure(Control cell, CrewData crew)
    {
        cell.Tag = crew;
        cell.Classes.Set("g-selected", crew == _mode?.crewData.Get());
        cell.Part<Icon>("portrait").ShowPortrait(crew);
    }

    private void RefreshInfo(CrewData? before, CrewData? crew)
    {
        view.characterName.Text = crew?.crewName.GetDisplayName();
        view.characterDescription.Text = crew?.crewDescription.GetDisplayName();
        view.avatarScroller.RefreshRows();
    }
}

public sealed class CharacterShowcasePanel_UIViewResource : UIViewResource
{
    [At("#obj_Touch")] public CommonTouchBar touch = null!;
    [At("#obj_AvatarBar/#obj_AvatarScroller")] public VirtualizedList avatarScroller = null!;
    [At("#obj_AvatarBar/#obj_AvatarCell")] public TemplateSlot avatarCell = null!;
    [At("#btn_Close")] public Button close = null!;
    [At("Text/#txt_CharacterName")] public TextBlock characterName = null!;
    [At("Text/#txt_CharacterDescription")] public TextBlock characterDescription = null!;
}
