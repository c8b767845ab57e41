/*
 * Shows a dialog in which the player ticks items supplied by an IPickItemUIHandler.
 * SetPickItemHandler stores the handler, copies its default selection and opens the list; Tick
 * then keeps _pickedItemIndexes up to date. Only the confirm button reports the result, through
 * HandlePickItems; closing the dialog in another way drops the changes.
 */
using Avalonia.Controls;
using Vantrel.Core.Interface;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Dialog with a list for selecting several items.</summary>
public sealed class VehicleWorkshopPickItemsUIComponent : VehicleWorkshopUIComponent
{
    /// <summary>
    /// Holds the ticks for the whole list, as rows are recycled. The order is that of the defaults,
    /// then of ticking, not of the list.
    /// </summary>
    private readonly List<int> _pickedItemIndexes = [];
    private EditorDialog _dialog = null!;
    private IPickItemUIHandler? _handler;

    public override void OnActivate()
    {
        _dialog = new EditorDialog(view.PickItemsOverlay);
        TemplateSlot template = RootUI.GetTemplate("tpl-pick-item")!;
        view.PickItemsList.MakeRow = () => new PickRow(template.Clone(), Tick).Root;
        // Finds the PickRow through the Tag that its constructor has set on the root control.
        view.PickItemsList.BindRow = (row, index) => ((PickRow)row.Tag!).Bind(index, _handler!.FilterLoadNames[index], _pickedItemIndexes.Contains(index));
        view.PickItemsCloseButton.Click += (_, _) => _dialog.Close();
        view.PickItemsConfirmButton.Click += (_, _) =>
        {
            _dialog.Close();
            // The handler gets a copy, so clearing the indexes for the next list does not change
            // what it received.
            _handler?.HandlePickItems([.. _pickedItemIndexes]);
        };
    }

    public override void BindL10n() => view.PickItemsConfirmButton.Content = LocalizationManager.Get("Confirm");

    /// <summary>Opens the list, if there is anything in it.</summary>
    public void SetPickItemHandler(IPickItemUIHandler handler)
    {
        if (handler.FilterLoadNames.Count == 0)
        {
            GameDialog.ShowToast(LocalizationManager.Get("NoResult"));
            return;
        }

        // The handler and the ticks must be in place before ItemsSource is set, as BindRow reads
        // both.
        _handler = handler;
        _pickedItemIndexes.Clear();
        _pickedItemIndexes.AddRange(handler.GetDefaultPickedIndexes());
        view.PickItemsTitleLabel.Text = LocalizationManager.Get(handler.GetTitleName());
        // Null comes first so that the next assignment counts as a change even if the handler
        // returns the same list again; otherwise rows could keep old ticks.
        view.PickItemsList.ItemsSource = null;
        view.PickItemsList.ItemsSource = handler.FilterLoadNames;
        _dialog.Open();
    }

    public override void OnDeactivate()
    {
        _dialog.Close();
        base.OnDeactivate();
    }

    private void Tick(int index, bool isTicked)
    {
        if (!isTicked)
            _pickedItemIndexes.Remove(index);
        else if (!_pickedItemIndexes.Contains(index))
            _pickedItemIndexes.Add(index);
    }

    /// <summary>Recycled row of the list.</summary>
    private sealed class PickRow
    {
        private readonly Toggle _toggle;
        private readonly TextBlock _label;
        private int _index;

        public PickRow(Control root, Action<int, bool> tick)
        {
            Root = root;
            root.Tag = this;
            (_toggle, _label) = (root.Part<Toggle>("item-toggle"), root.Part<TextBlock>("item-label"));
            // Reads _index when the toggle changes, so a recycled row reports the item it shows
            // now.
            _toggle.Changed += isTicked => tick(_index, isTicked);
        }

        public Control Root { get; }

        public void Bind(int index, string name, bool isTicked)
        {
            (_index, _label.Text) = (index, name);
            // Shows a stored tick, which is not a choice by the player and so should not reach
            // Tick.
            _toggle.SetQuietly(isTicked);
        }
    }
}
