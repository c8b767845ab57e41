/*
 * Turns taps on the field into picking, placing or aiming, and gizmo drags into moves of a unit or
 * its aim point. OnSceneTap builds a camera ray and hands it to the armour view or to the current
 * tool. Selection changes go through Pick, which stores the unit or marker and calls Refresh to
 * give the gizmo its target. A drag runs through OnBeforeDrag, OnDragging and OnAfterDrag: a
 * marker re-aims its owner during the drag, while a unit moves only at the release. UpdateMarkers
 * runs after the camera has moved and drops the markers of dead owners.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

// Taps and drags on the field. The selection is a unit, an aim marker, or nothing.
public sealed partial class PlayFieldEditorPanelComponent
{
    private const string SelectedMarkerClass = "pfe-aim-marker--selected";

    /// <summary>In metres.</summary>
    private const float RayMaxDistance = 5000;

    /// <summary>In seconds. Presses within this time after the release of a gizmo are no taps.</summary>
    private const float TapLockoutSeconds = 0.2f;

    /// <summary>
    /// Reused for each tap, so one tap sees 16 hits at the most. Read only the first count entries,
    /// as those after them may be left from an earlier tap.
    /// </summary>
    private readonly RayHit[] _rayHits = new RayHit[16];
    /// <summary>
    /// Holds one marker per unit at the most, because Aim looks for the owner's marker before it
    /// creates one.
    /// </summary>
    private readonly List<AimMarker> _aimMarkers = [];
    /// <summary>
    /// Never set together with _selectedMarker. Pick writes both at once to keep it so.
    /// </summary>
    private BaseInitSystem? _selected;
    private AimMarker? _selectedMarker;

    /// <summary>The transform that the gizmo moves in place of a unit, which follows when the player releases the gizmo.</summary>
    private Transform _pivot = null!;
    /// <summary>
    /// Both poses at the start of a drag. OnAfterDrag needs them to carry the pivot's movement over
    /// to the vehicle.
    /// </summary>
    private (Vector3 Position, Quaternion Rotation) _dragStartPivot, _dragStartVehicle;
    private bool _isDraggingHandle;
    private float _lastDragEndTime = float.NegativeInfinity;

    /// <summary>
    /// Also true shortly after a release: with a release at 10.0 s, a tap at 10.15 s is ignored and
    /// one at 10.25 s counts. The initial negative infinity leaves the first tap free.
    /// </summary>
    private bool IsHandBusy => _isDraggingHandle || Gizmo.IsDragging || GameTime.RealNow - _lastDragEndTime < TapLockoutSeconds;

    private void OnSceneTap(Vector2 position)
    {
        if (IsHandBusy || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        // The armour view takes the tap before any tool does, so the chosen tool stays idle while
        // it is open.
        Ray ray = camera.ScreenRay(UDocUIUtil.PanelToScreen(view.root, new Point(position.X, position.Y)));
        if (IsInspecting)
            ArmorInspectService.TapRay(ray);
        else if (_tool == ETool.Select)
            Pick(FindEditable(ray), null);
        else if (_tool == ETool.Place)
            Place(ray);
        else
            Aim(ray);
    }

    /// <summary>Finds the player's unit or one of his bots on a ray, even behind a hill. Ignores aircraft.</summary>
    private BaseInitSystem? FindEditable(in Ray ray)
    {
        int count = ScenePickUtil.Raycast(ray, _rayHits, RayMaxDistance, SceneLayers.EnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer, "PlayField editor");
        foreach (RayHit hit in _rayHits.AsSpan(0, count))
        {
            // Hits on the ground have no detection box and are passed over, which is why a hill
            // does not block the pick. Other units, such as dead ones or those that are neither
            // the suspended vehicle nor a known bot, are skipped too.
            if (VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box) && box.vehicle is { IsAlive: true } vehicle and (VehicleInitSystem or FPS.ArmyInitSystem) &&
                (vehicle == _editorPlugin.SuspendedVehicle || _botPlugin.TryGetBot(vehicle, out _)))
            {
                return vehicle;
            }
        }

        return null;
    }

    private void Pick(BaseInitSystem? vehicle, AimMarker? marker)
    {
        (_selected, _selectedMarker) = (vehicle, marker);
        // Must come before Refresh, which hands the pivot to the gizmo; otherwise the gizmo would
        // start at the previous unit's pose.
        if (vehicle is not null)
            PlacePivot(vehicle);
        Refresh();
    }

    private void Deselect() => Pick(null, null);

    /// <summary>
    /// Prefers the centre of mass, so the pivot can lie away from the vehicle's own position.
    /// OnAfterDrag accounts for that offset.
    /// </summary>
    private void PlacePivot(BaseInitSystem vehicle) => _pivot.SetPose(vehicle.GetRigidbody()?.WorldCenterOfMass ?? vehicle.GetPlayerPosition(), vehicle.GetRotation());

    private void Place(in Ray ray)
    {
        Vector3 position = DIYMapCreateUtil.CalcPlacePosition(ray.Origin, ray.Direction);
        // Without a chosen vehicle, a random one is picked for this spot. If there is none, the
        // tap does nothing.
        if ((_paletteVehicle ?? BotSpawnPlugin.PickFor(position)) is not { } vehicle)
            return;

        // Only the horizontal part of the view counts, so bots stand upright. Straight down, (0,
        // -1, 0) becomes a zero vector that gives no heading, hence the identity rotation.
        Vector3 ahead = ray.Direction with { Y = 0 };
        Quaternion facing = ahead.LengthSquared() > 0.001f ? Turn.Look(ahead) : Quaternion.Identity;
        TeamManager.Team team = view.EditorEnemyToggle.Value ? TeamManager.GetEnemyTeam() : GameDataManager.PlayerTeam;
        _botPlugin.SpawnBotNear(vehicle, position, facing, team, view.EditorAiAttackToggle.Value);
    }

    private void Aim(in Ray ray)
    {
        // Aiming lasts for one tap, hit or miss. The miss branch must call Refresh itself, since
        // it never reaches Pick.
        _tool = ETool.Select;
        if (_selected is not { } vehicle || !Physics.Raycast(ray.Origin, ray.Direction, out RayHit hit, RayMaxDistance, SceneLayers.EnvironmentMasks))
        {
            Refresh();
            return;
        }

        AimMarker marker = _aimMarkers.Find(known => known.Owner == vehicle) ?? CreateMarker(vehicle);
        marker.Anchor.Position = hit.Point;
        _editorPlugin.AimVehicleAt(vehicle, hit.Point);
        // Selects the marker in place of the vehicle, so the gizmo can then adjust the aim point.
        Pick(null, marker);
    }

    private void Delete()
    {
        // A selected marker is deleted alone and its owner stays. A selected unit goes only if it
        // is a bot.
        if (_selectedMarker is { } marker)
        {
            RemoveMarker(marker);
        }
        else if (_selected is not null && _botPlugin.TryGetBot(_selected, out OfflineBotBattlePlayer? bot))
        {
            // Let go of the bot first, so that neither the selection nor the gizmo refers to a
            // removed unit.
            Deselect();
            _botPlugin.RemoveBot(bot);
        }
    }

    private AimMarker CreateMarker(BaseInitSystem owner)
    {
        var marker = new AimMarker(owner, Scene.Create("PlayFieldEditor_AimPoint").Transform);
        marker.Build(view.EditorWorldLayer, EWorldUIAnchor.Center, RootUI.GetTemplate("tpl-aim-marker")!);
        marker.SetInteractable(true);
        UDocUIUtil.OnClick(marker.Body, () =>
        {
            // A click on a marker does not come through OnSceneTap, so the same conditions are
            // checked here.
            if (IsHandBusy || IsInspecting)
                return;

            _tool = ETool.Select;
            Pick(null, marker);
        });
        _aimMarkers.Add(marker);
        return marker;
    }

    private void RemoveMarker(AimMarker marker)
    {
        // Takes the anchor away from the gizmo before it is destroyed below.
        if (marker == _selectedMarker)
            Deselect();
        _aimMarkers.Remove(marker);
        marker.Destroy();
        SceneNodeManager.ObjectDestroy(marker.Anchor.Object);
    }

    private void UpdateMarkers()
    {
        // Runs backwards because RemoveMarker shrinks the list: removing index 2 shifts only
        // entries that have been visited already.
        for (int i = _aimMarkers.Count - 1; i >= 0; i--)
        {
            AimMarker marker = _aimMarkers[i];
            if (!marker.Owner.IsAlive)
                RemoveMarker(marker);
            else if (WorldUIProjector.TryBegin(view.EditorWorldLayer, out WorldUIProjector projector) && projector.TryProject(marker.Anchor.Position, margin: 0, out Vector2 position))
                marker.Place(position);
            else
                marker.Hide();
        }
    }

    private void OnBeforeDrag()
    {
        _isDraggingHandle = true;
        Flyer?.AddLockInput(this);
        // Needed only for a unit. A marker's anchor is itself the gizmo's target and needs no
        // conversion.
        if (_selected is not null)
            (_dragStartPivot, _dragStartVehicle) = ((_pivot.Position, _pivot.Rotation), (_selected.GetPosition(), _selected.GetRotation()));
    }

    private void OnDragging()
    {
        if (_selectedMarker is { } marker)
            _editorPlugin.AimVehicleAt(marker.Owner, marker.Anchor.Position);
    }

    private void OnAfterDrag()
    {
        // OnDeactivate calls this too, even if no drag is running. Then there is no input lock to
        // release and no lockout to start.
        if (!_isDraggingHandle)
            return;

        (_isDraggingHandle, _lastDragEndTime) = (false, GameTime.RealNow);
        // Comes before the check of the unit, so the camera gets its input back even if the unit
        // died during the drag.
        Flyer?.RemoveLockInput(this);
        if (_selected is not { IsAlive: true } vehicle)
            return;

        // Turns the vehicle's offset from the pivot by the rotation since the start of the drag,
        // then adds it to the new pivot. With the vehicle at (0, 0, 0), its pivot at (0, 1, 0) and
        // a drag to (5, 1, 0) without rotation, the offset (0, -1, 0) puts the vehicle at (5, 0,
        // 0).
        Quaternion turn = _pivot.Rotation * Quaternion.Inverse(_dragStartPivot.Rotation);
        _editorPlugin.EndVehicleDrag(vehicle, _pivot.Position + Vector3.Transform(_dragStartVehicle.Position - _dragStartPivot.Position, turn), turn * _dragStartVehicle.Rotation);
        // Reads the pose back from the vehicle, so that the gizmo sits where the vehicle is now.
        PlacePivot(vehicle);

        // The guns have moved along with the vehicle: aim them at their marker again.
        if (_aimMarkers.Find(marker => marker.Owner == vehicle) is { } mark)
            _editorPlugin.AimVehicleAt(vehicle, mark.Anchor.Position);
    }

    /// <summary>Marker of the point at which one vehicle's guns aim.</summary>
    private sealed class AimMarker(BaseInitSystem owner, Transform anchor) : WorldUIItem
    {
        public BaseInitSystem Owner => owner;
        public Transform Anchor => anchor;
        public Control Body => Holder.Children[0];
    }
}
