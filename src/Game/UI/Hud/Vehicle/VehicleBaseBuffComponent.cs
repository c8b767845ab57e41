/*
 * Keeps one pooled icon for each active buff that has a look to show. OnActivate must run before
 * AddListeners, which already takes icons from the pool. _buffMap ties a buff to its icon from
 * OnBuffAdded until OnBuffRemoved, and Update refreshes the fills through it.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The icons of the vehicle's buffs. The icon of a timed buff fills as the buff runs out.</summary>
public sealed class VehicleBaseBuffComponent : VehicleBaseComponent, IUpdatable
{
    /// <summary>
    /// Compares by reference, so two buffs that count as equal still get an icon each.
    /// </summary>
    private readonly Dictionary<IBuffCaster, BuffSlot> _buffMap = new(ReferenceEqualityComparer.Instance);
    private UIPoolComponent _pool = null!;

    public override void OnActivate() => _pool = new UIPoolComponent(view.buffTemplate);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Vehicle.VehicleBuffContainer?.OnBuffAdded, OnBuffAdded);
        Listen(Vehicle.VehicleBuffContainer?.OnBuffRemoved, OnBuffRemoved);

        // Show the buffs that are already active when the HUD opens.
        foreach (IBuffCaster buff in Vehicle.VehicleBuffContainer?.GetAllBuffs() ?? [])
            OnBuffAdded(buff);
    }

    public void Update(float dt)
    {
        // A timed buff with a Duration of 2 out of 8 is filled to 0.75. Others stay full.
        foreach ((IBuffCaster buff, BuffSlot slot) in _buffMap)
            slot.Fill.Amount = buff is IDurationBuffCaster timed ? 1 - timed.Duration / timed.MaxDuration : 1;
    }

    public override void OnDeactivate()
    {
        _pool.Dispose();
        base.OnDeactivate();
    }

    private void OnBuffAdded(IBuffCaster buff)
    {
        if (buff is not IBuffIcon look)
            return;

        // Checked before an icon is taken from the pool, as Add would throw on a duplicate and
        // leave that icon without an owner.
        if (_buffMap.ContainsKey(buff))
        {
            GameLog.Error(LogModule.UI, $"Can not add duplicate buff: {buff.GetBuffDisplayName()}");
            return;
        }

        Control instance = _pool.Get();
        Icon icon = instance.Part<Icon>("Icon");
        icon.Sprite = UiSprite.Of(look.IconSprite);
        icon.Tint = HudColors.Brush(look.IconColor);
        ToolTip.SetTip(instance, buff.GetBuffDisplayName());
        _buffMap.Add(buff, new BuffSlot(instance, instance.Part<FilledImage>("Fill")));
    }

    private void OnBuffRemoved(IBuffCaster buff)
    {
        // Finds nothing for a buff without IBuffIcon, which never entered the map.
        if (_buffMap.Remove(buff, out BuffSlot slot))
            _pool.Release(slot.Instance);
    }

    private readonly record struct BuffSlot(Control Instance, FilledImage Fill);
}
