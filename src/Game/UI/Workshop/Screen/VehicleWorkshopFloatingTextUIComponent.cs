/*
 * Keeps a label on the world layer for each visible floating text and moves it to the text's
 * position in every late update. OnActivate adds the texts that are already listed, and the list
 * listener handles later additions and removals. Removed labels go to a pool, from which Add takes
 * one before it builds another.
 */
using Avalonia.Controls;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Labels on points of the vehicle, such as its centre of gravity.</summary>
public sealed class VehicleWorkshopFloatingTextUIComponent : VehicleWorkshopUIComponent, ILateUpdatable
{
    private readonly Dictionary<VehicleDIYFloatingTextComponent, WorldLabel> _map = [];
    private readonly Stack<WorldLabel> _pool = [];
    private TemplateSlot _template = null!;

    private static ObservedList<VehicleDIYFloatingTextComponent> Texts => VehicleDIYFloatingTextComponent.Visible;

    public override void OnActivate()
    {
        _template = RootUI.GetTemplate("tpl-world-label")!;
        Texts.ForEach(Add);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Texts, OnListChanged);
    }

    public void LateUpdate(float dt)
    {
        // Without labels, no projection is set up. If it cannot begin, the labels stay where they
        // were.
        if (_map.Count == 0 || !WorldUIProjector.TryBegin(view.WorldLayer, out WorldUIProjector projector))
            return;

        foreach ((VehicleDIYFloatingTextComponent text, WorldLabel label) in _map)
        {
            // A text can be destroyed while it still has an entry. Its label is only hidden here
            // and returns to the pool once the list reports the removal.
            if (text.Exists())
                TryAnchorToWorld(label, projector, text.Transform.Position);
            else
                label.Hide();
        }
    }

    private void OnListChanged(ObservedList<VehicleDIYFloatingTextComponent> texts, ListChangedEventArgs<VehicleDIYFloatingTextComponent> change)
    {
        if (change.Action == ListChangedAction.Add)
            Add(change.Item);
        else if (change.Action == ListChangedAction.Remove && _map.Remove(change.Item, out WorldLabel? label))
        {
            label.Hide();
            _pool.Push(label);
        }
    }

    private void Add(VehicleDIYFloatingTextComponent text)
    {
        if (!_pool.TryPop(out WorldLabel? label))
        {
            label = new WorldLabel();
            label.Build(view.WorldLayer, EWorldUIAnchor.BottomCenter, _template);
        }

        label.Bind();
        // The text is read once, when the label is added.
        label.Text = text.text;
        _map[text] = label;
    }

    private sealed class WorldLabel : WorldUIItem
    {
        /// <summary>
        /// Writes directly to an element of the template, so Build has to come first.
        /// </summary>
        public string Text
        {
            set => Holder.Part<TextBlock>("label-text").Text = value;
        }
    }
}
