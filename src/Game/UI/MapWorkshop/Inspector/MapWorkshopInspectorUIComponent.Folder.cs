namespace Vantrel.Core.MapWorkshop;

// The folder in which the chosen items lie.
public sealed partial class MapWorkshopInspectorUIComponent
{
    /// <summary>Folders by index in the drop-down list. Null for no folder.</summary>
    private List<DIYMapFolder?> _folders = [];

    private void RefreshFolderDropdown()
    {
        DIYMapFolder?[] own = [.. _currentItems.Where(static item => item.ruleGuid.Length > 0).Select(item => gameMode.GetFolderForItem(item.ruleGuid)).Distinct()];
        SetVisible(view.FolderSection, own.Length > 0);
        _folders = [null, .. gameMode.Folders];
        List<string> choices = [LocalizationManager.Get("None"), .. gameMode.Folders.Select(static folder => folder.folderName)];
        if (own.Length > 1)
            choices.Add(LocalizationManager.Get("MW_MultiSelection"));
        view.FolderDropdown.SetChoices(choices);
        view.FolderDropdown.SetQuietly(own.Length > 1 ? _folders.Count : Math.Max(0, _folders.IndexOf(own.FirstOrDefault())));
    }

    private void OnFolderDropdownChanged(int index)
    {
        // The entry "several" has no folder.
        if (index >= 0 && index < _folders.Count)
            gameMode.MoveToFolder(_currentItems, _folders[index]);
    }
}
