/*
 * Places a name tag above each living player's vehicle within range, once per late update. The
 * pool keeps one tag per player: between BeginFrame and EndFrame, each player who qualifies has
 * his tag touched or acquired, then placed at the projected point. Players who are skipped leave
 * their tags untouched for that frame.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Names of the players whose vehicles are near the camera, unless their nameplates already show them.</summary>
public sealed class OBNameTagComponent : OBUIComponent, ILateUpdatable
{
    /// <summary>In metres.</summary>
    private const float MaxDistance = 100, WorldHeadOffset = 5;

    private readonly WorldUIPool<AbstractBattlePlayer, Tag> _tags = new();
    private Panel _layer = null!;

    public override void OnActivate()
    {
        base.OnActivate();
        _layer = view.root.GetSelfAndLogicalDescendants().OfType<Panel>().First(static panel => panel.Classes.Contains("obn-layer"));
        _tags.Init(_layer, EWorldUIAnchor.BottomCenter, RootUI.GetTemplate("tpl-name-tag")!);
    }

    /// <summary>
    /// While this is true, LateUpdate skips all players, so no name appears twice.
    /// </summary>
    private static bool HavePlatesNames => !GameDataManager.isHiddenTag && CommonDataManager.Instance.GetMiscSetting().isShowName.ToBool();

    public void LateUpdate(float dt)
    {
        if (!WorldUIProjector.TryBegin(_layer, out WorldUIProjector projector))
            return;

        _tags.BeginFrame();
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            // The "is var" pattern always matches; it stores the position for the projection
            // below. Squared distances avoid a root: the limit is 10000, and a vehicle at exactly
            // 100 m still counts.
            if (HavePlatesNames || player is not { IsAlive: true, Vehicle: { } vehicle } ||
                vehicle.GetPosition() is var position && Vector3.DistanceSquared(projector.CameraPosition, position) > MaxDistance * MaxDistance)
            {
                continue;
            }

            // The name is set when a tag is acquired, not in each frame.
            if (!_tags.TryTouch(player, out Tag? tag))
            {
                tag = _tags.Acquire(player);
                tag.Label.Text = player.NickName;
            }

            // Aims 5 m above the vehicle's position. If the point cannot be projected, the tag is
            // hidden but stays with its player.
            if (projector.TryProject(position + WorldHeadOffset * Vector3.UnitY, 0, out Vector2 spot))
                tag.Place(spot);
            else
                tag.Hide();
        }

        _tags.EndFrame();
    }

    public override void OnDeactivate()
    {
        _tags.Clear();
        base.OnDeactivate();
    }

    private sealed class Tag : WorldUIItem
    {
        public TextBlock Label { get; private set; } = null!;

        /// <summary>
        /// Label must be set by the time Acquire returns, because LateUpdate writes the name
        /// straight away.
        /// </summary>
        protected override void OnBuilt() => Label = Holder.Part<TextBlock>("name");
    }
}
