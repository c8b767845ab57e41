/*
 * Puts numbered, clickable markers over the slots of the picked part, or over a single picked
 * slot. RefreshMarkers rebuilds the set whenever the selection or the binding changes, and Update
 * then moves each marker to its slot's place on the screen. A click passes the marker's rule GUID
 * and slot index to the catalogue through PickSlot. OnActivate must run first, as it fetches the
 * template from which AddMarker builds markers.
 */
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core.GameMode;
using Transform = Vantrel.Engine.Transform;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Numbers on the slots of the chosen part. A click opens the catalogue for that slot.</summary>
public sealed class VehicleWorkshopSlotUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    private readonly List<SlotMarker> _markers = [];
    /// <summary>
    /// Hidden markers that are already built and wired; AddMarker takes these before it builds a
    /// new one.
    /// </summary>
    private readonly Stack<SlotMarker> _pool = [];
    private TemplateSlot _template = null!;
    private float _slotScale = 1;

    /// <summary>Markers are hidden while a gizmo is visible or a mesh is edited, as they would be in the way.</summary>
    private bool IsBlockedByGizmo => gameMode.CurEditType.Get() != EEditType.Object || TransformGizmoManager.Instance.Target is not null && gameMode.CurGizmoType.Get() != EGizmoType.None;

    public override void OnActivate()
    {
        _template = RootUI.GetTemplate("tpl-slot-marker")!;
        ReadOptions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.OnPickedChanged, RefreshMarkers);
        Listen(gameMode.OnBindingChanged, _ => RefreshMarkers());
        Listen(gameMode.OnSavedOptions, ReadOptions);
    }

    public void Update(float dt)
    {
        if (_markers.Count == 0 || gameMode.isApplyingRuleChanges.Get())
            return;

        // The single & makes TryBegin run even while a gizmo blocks the markers, so that projector
        // is assigned before the loop. With && the code would not compile.
        bool canBeSeen = !IsBlockedByGizmo & WorldUIProjector.TryBegin(view.WorldLayer, out WorldUIProjector projector);
        foreach (SlotMarker marker in _markers)
        {
            if (canBeSeen && marker.Slot is { } slot && slot.Object.Exists())
                TryAnchorToWorld(marker, projector, slot.Position);
            else
                marker.Hide();
        }
    }

    private void ReadOptions()
    {
        _slotScale = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.SlotScale, 1f);
        _markers.ForEach(marker => marker.SetScale(_slotScale));
    }

    private void RefreshMarkers()
    {
        // Update visits the markers in _markers only, so a marker must be hidden before it goes to
        // the pool, or it would stay on screen.
        foreach (SlotMarker marker in _markers)
        {
            marker.Hide();
            _pool.Push(marker);
        }

        _markers.Clear();
        if (gameMode.CurPickedSlot.Get() is { } slot)
            AddMarker(slot.Rule, slot.SlotIndex);
        if (gameMode.CurPickedRule.Get() is { } part)
        {
            // The count comes from the part's data, not from its runtime binding, and is 0 if the
            // data or its slot list is null.
            for (int i = 0; i < (DIYDataManager.Instance.GetData(part.Rule.itemGuid)?.GetSlotInfos()?.Length ?? 0); i++)
                AddMarker(part.Rule, i);
        }
    }

    private void AddMarker(DIYUserDefined.Rule rule, int slotIndex)
    {
        if (!_pool.TryPop(out SlotMarker? marker))
        {
            marker = new SlotMarker();
            marker.Build(view.WorldLayer, EWorldUIAnchor.Center, _template);
            marker.SetInteractable(true);
            // Attached once per built marker. It reads the GUID and index at the click, so a
            // reused marker opens its present slot.
            marker.OnClicked = clicked => Entity.Get<VehicleWorkshopEquipUIComponent>()?.PickSlot(clicked.RuleGuid, clicked.SlotIndex);
        }

        DIYRuntimeSlotInfo[]? slots = gameMode.GetBinding(rule.ruleGuid)?.runtimeSlotInfos;
        // Null if the binding is missing or has too few slots: with two runtime slots, index 2
        // gets null. Update keeps such a marker hidden until a later refresh finds the slot.
        marker.Bind(rule.ruleGuid, slotIndex, slotIndex < slots?.Length ? slots[slotIndex].slotTransform : null);
        // ReadOptions rescales only the markers in use, so one from the pool may still have an old
        // scale.
        marker.SetScale(_slotScale);
        _markers.Add(marker);
    }

    private sealed class SlotMarker : WorldUIItem
    {
        private Button _button = null!;

        public Action<SlotMarker>? OnClicked { get; set; }
        public string RuleGuid { get; private set; } = "";
        public int SlotIndex { get; private set; }
        public Transform? Slot { get; private set; }

        public void Bind(string ruleGuid, int slotIndex, Transform? slot)
        {
            base.Bind();
            (RuleGuid, SlotIndex, Slot) = (ruleGuid, slotIndex, slot);
            // Players count from 1: slot index 0 is shown as "1".
            _button.Content = $"{slotIndex + 1}";
        }

        public void SetScale(float scale) => Holder.Children[0].RenderTransform = new ScaleTransform(scale, scale);

        protected override void OnBuilt()
        {
            _button = Holder.Part<Button>("marker-button");
            _button.Click += (_, _) => OnClicked?.Invoke(this);
        }
    }
}
