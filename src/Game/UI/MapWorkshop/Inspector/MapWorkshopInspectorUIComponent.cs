/*
 * Shows the selected items in the inspector and keeps it up to date. A selection event leads to
 * Show, which stores the items and refreshes all sections, while narrower events refresh just the
 * transform, the folder list or the properties. Properties and actions need exactly one item; the
 * transform fields also work for several. OnActivate creates the builders and the colour picker,
 * so it has to run before the other methods. An open undo step is closed before the selection
 * changes or the component is deactivated.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Inspector of the selected map items: transform, folder, properties and actions.</summary>
public sealed partial class MapWorkshopInspectorUIComponent : MapWorkshopUIComponent
{
    /// <summary>The selected items, with the primary one first.</summary>
    private DIYMapItemComponent[] _currentItems = [];

    private ColorPickerElement _colorPicker = null!;
    private InspectorBuilder _builder = null!, _actionBuilder = null!;

    public override void OnActivate()
    {
        _builder = new InspectorBuilder(UDocUIUtil.SharedTemplate, view.PropertyContainer);
        _actionBuilder = new InspectorBuilder(UDocUIUtil.SharedTemplate, view.MethodContent);
        _colorPicker = ColorPickerElement.Create((Panel)view.root);
        view.FolderDropdown.Changed += OnFolderDropdownChanged;
        BindTransformFields();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.OnCommandsChanged, OnCommandsChanged);
        Listen<MapWorkshopSelectionChangedEvent>(OnSelectionChanged);
        Listen<MapWorkshopValuesChangedEvent>(OnValuesChanged);

        // Update after every event: an event names only one item, but other items may have moved with that one.
        Listen<MapWorkshopTransformChangedEvent>(_ => ShowTransform());
    }

    public override void BindL10n()
    {
        view.InspectorEmptyLabel.Text = LocalizationManager.Get("MW_NoObjectSelected");
        view.FolderFieldLabel.Text = LocalizationManager.Get("MW_Folder");
        view.TransformSectionLabel.Text = LocalizationManager.Get("Transform");
        view.TransformPositionLabel.Text = LocalizationManager.Get("Position");
        view.TransformRotationLabel.Text = LocalizationManager.Get("Rotation");
        view.TransformScaleLabel.Text = LocalizationManager.Get("Scale");
        view.MethodTitle.Text = LocalizationManager.Get("Action");
        view.MultiSelectHintLabel.Text = LocalizationManager.Get("MW_MultiSelectNoProperties");
        _colorPicker.SetTitle(LocalizationManager.Get("ColorAdjust").ToUpperInvariant());
        // Names, counts and kinds are translated at the moment they are shown, so they have to be
        // shown again in the new language.
        Show(_currentItems);
    }

    public override void OnDeactivate()
    {
        // A field may still have the focus, and its edit would otherwise go unrecorded.
        CommitTransform();
        _colorPicker.Dispose();
        _builder.Dispose();
        _actionBuilder.Dispose();
        base.OnDeactivate();
    }

    private void OnSelectionChanged(MapWorkshopSelectionChangedEvent change)
    {
        // Must come before the new items are shown. While the old items' step is open,
        // BeginTransform returns early, and edits of the new items would get no snapshots.
        CommitTransform();
        DIYMapItemComponent[] before = _currentItems;
        // Copied, so that later changes to the event's list can't alter _currentItems or the items
        // of an open undo step.
        Show([.. change.selectedItems]);

        // Scroll to the top for another selection.
        if (!before.SequenceEqual(_currentItems))
            view.InspectorContent.Offset = default;
    }

    private void OnCommandsChanged(bool hierarchyDirty)
    {
        // Skipping an empty selection loses nothing, since Show refreshes the dropdown for the
        // next one.
        if (hierarchyDirty && _currentItems.Length > 0)
            RefreshFolderDropdown();
    }

    private void OnValuesChanged(MapWorkshopValuesChangedEvent change)
    {
        // Properties are shown for a single item only, so a change of another item, or one during
        // multiple selection, has nothing to refresh here.
        if (_currentItems is not [var only] || only != change.item)
            return;

        ShowTransform();
        ShowProperties(only);
    }

    private void Show(DIYMapItemComponent[] items)
    {
        _currentItems = items;
        // Null for no item as well as for several; the labels below tell these cases apart by the
        // length. Three items, for example, give the count text with 3, and none gives an empty
        // label.
        DIYMapItemComponent? only = items is [var single] ? single : null;
        SetVisible(view.InspectorEmpty, items.Length == 0);
        SetVisible(view.InspectorContent, items.Length > 0);
        SetVisible(view.MultiSelectHint, items.Length > 1);
        view.ObjectNameLabel.Text = only?.GetDisplayName() ?? (items.Length > 1 ? LocalizationManager.Format("MW_ObjectCount", items.Length) : "");
        view.ObjectTypeLabel.Text = only is not null ? PropMeta.KindNameOf(only.GetJson().GetType()) : items.Length > 1 ? LocalizationManager.Get("MW_MultiSelection") : "";
        ShowTransform();
        ShowProperties(only);
        ShowActions(only);
        RefreshFolderDropdown();
    }

    private void ShowActions(DIYMapItemComponent? item)
    {
        // Without a single item the list is empty, which hides the container; Begin and End still
        // run.
        IReadOnlyList<string> names = item?.ReflectMethodDisplayNames() ?? [];
        SetVisible(view.MethodContainer, names.Count > 0);
        _actionBuilder.Begin();
        for (int i = 0; i < names.Count; i++)
        {
            // Each handler needs its own copy. They would all share i, which equals names.Count
            // once the loop has ended.
            int index = i;
            _actionBuilder.AddAction(names[i], () =>
            {
                // Some actions move the item, which must be part of the undo step.
                BeginTransform();
                // The item can't be null here, as only an existing item supplies names. The index
                // is the position in that list of names.
                item!.InvokeMethod(index);
                MapDIYTransformCommand.Notify([item]);
                CommitTransform();
            });
        }

        _actionBuilder.End();
    }
}
