/*
 * Plays the game through its buttons, keys and mouse, one short step per call of Act. Each step
 * looks at what is on screen and clicks a button that leads on, commands an army or fights, then
 * perhaps presses or releases a random key and lets the game run. Key events go through Hold,
 * which keeps the set of held keys in line with what the game was told. Choices are drawn from the
 * given random source, so adding or reordering draws changes the whole course of a run.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.LongRuns;

/// <summary>Deploys, drives at the nearest enemy and fires at it, and in between tries many other keys.</summary>
internal sealed class RestlessPlayer(HeadlessGame game, Rand whim)
{
    private const float Reaction = 0.1f;
    private const float PixelsPerDegree = 4;
    private const float CornerReached = 8, StopAt = 30, FireWithin = 250, MaxFlightDistance = 10_000;

    /// <summary>
    /// The range compares the numeric values of the enum, so the order in which Key declares its
    /// members decides what lies between A and F4.
    /// </summary>
    private static readonly Key[] AnyKey = [.. Enum.GetValues<Key>().Where(static key => key is >= Key.A and <= Key.F4 or Key.LeftShift or Key.LeftCtrl or Key.LeftAlt)];

    private readonly InputDevices _devices = game.Host.Service<InputDevices>();
    private readonly HashSet<Key> _held = [];
    private readonly NavPath _way = new();
    /// <summary>
    /// Not held at the start, so releasing it in the first steps does nothing.
    /// </summary>
    private Key _tried = Key.Space;
    /// <summary>
    /// A moment on the clock of the host. While it lies ahead, Fight drives backwards.
    /// </summary>
    private double _backOffUntil;

    /// <summary>Whether to try any vehicle on offer rather than the preselected one.</summary>
    public bool TriesVehicles { get; init; }

    /// <summary>Reacts to the current situation, and advances the game.</summary>
    public void Act()
    {
        if (ButtonToGoOn() is { } button)
        {
            // Fight does not run while a screen offers a button, so keys that it holds would stay
            // down without this.
            LetGoOfAll();
            if (TriesVehicles && UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL))
                PickVehicle(game.View<VehiclePickPanel_ViewBinding>().VPCardList);
            game.Click(button);
        }
        else if (GameModeManager.Instance.GetGameMode() is CommanderGameMode commander && UDocUIManager.Instance.IsUIShown(UDocUIEnum.COMMANDER_RTS_PANEL))
        {
            Command(commander);
        }
        else if (GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? me) && me.IsAlive)
        {
            Fight(me);

            // This player cannot turn an aircraft round, so he gives it up far from the map.
            if (me.Vehicle!.GetPosition().Length() > MaxFlightDistance)
                me.Kill();
            if (TriesVehicles && UDocUIManager.Instance.IsUIShown(UDocUIEnum.PLAYFIELD_PANEL) && whim.Chance(0.02f))
                CallTarget(game.View<PlayFieldPanel_ViewBinding>());
        }

        // A tried key is released with a chance of 0.3 per step, so it stays down for about three
        // steps. This may also release a driving key that Fight has just pressed; Fight presses it
        // again in its next step if still needed.
        if (whim.Chance(0.3f))
            Hold(_tried, false);
        if (!_held.Contains(_tried) && whim.Chance(0.03f))
            Hold(_tried = whim.Pick(AnyKey), true);
        game.Run(Reaction);
    }

    public void LetGoOfAll()
    {
        // Hold removes keys from the set, so the loop needs a copy. Sorting makes the order of the
        // events independent of the hash set.
        foreach (Key key in _held.Order().ToArray())
            Hold(key, false);
    }

    private Button? ButtonToGoOn()
    {
        // A dialog comes before the other screens and is answered with its cancel button.
        if (Offered<GameDialog_ViewBinding>(UDocUIEnum.GAME_DIALOG, static view => view.CancelButton) is { } no)
            return no;
        // The first screen that is shown with a visible button wins, and later ones are not looked
        // at. The random draw for the capture zone is thus made just when that panel is reached
        // and shown; one time in five it changes the vehicle instead of deploying.
        return Offered<GameModeMenu_ViewBinding>(UDocUIEnum.GAME_MODE_MENU, static view => view.ResumeButton) ??
            Offered<VehiclePickPanel_ViewBinding>(UDocUIEnum.VEHICLE_PICK_PANEL, static view => view.VPConfirmButton) ??
            Offered<WarZonePanel_ViewBinding>(UDocUIEnum.WARZONE_PANEL, static view => view.SpawnButton) ??
            Offered<CaptureZonePanel_ViewBinding>(UDocUIEnum.CAPTURE_ZONE_PANEL, view => whim.Chance(0.2f) ? view.ChangeVehicleButton : view.DeployButton);
    }

    /// <summary>
    /// The view is fetched after the check that its screen is shown. The "is var" pattern matches
    /// whatever comes and merely names the button for the visibility check.
    /// </summary>
    private Button? Offered<T>(UDocUIEnum screen, Func<T, Button> choose) where T : UdocUIViewResource =>
        UDocUIManager.Instance.IsUIShown(screen) && choose(game.View<T>()) is var button && game.IsSeen(button) ? button : null;

    private void PickVehicle(VirtualizedList list)
    {
        game.Run(0.1f);
        if (list.ItemCount == 0)
            return;

        // A virtualized list has controls just for the rows around the visible part. It therefore
        // scrolls to a random row first, and the game runs a moment before the cards are searched.
        list.ScrollIntoView(whim.Range(0, list.ItemCount));
        game.Run(0.1f);
        Control[] cards = [.. list.GetVisualDescendants().OfType<Control>().Where(card => card.Classes.Contains("vehicle") && game.IsSeen(card))];
        if (cards.Length > 0)
            game.ScrollAndClick(whim.Pick(cards));
    }

    /// <summary>Spawns a target on the play field.</summary>
    private void CallTarget(PlayFieldPanel_ViewBinding screen)
    {
        LetGoOfAll();
        if (whim.Chance(0.3f))
            game.ClickFreely(screen.AiAttackToggle);
        game.ClickFreely(screen.SpawnButton);
    }

    /// <summary>Deploys two small armies, and then now and then presses a random button or sends units to the middle of the view.</summary>
    private void Command(CommanderGameMode mode)
    {
        CommanderRtsPanel_ViewBinding screen = CommanderSteps.Screen;
        // Lining up depends on the mode having no units, not on a flag, so it happens again if the
        // list is ever empty.
        if (mode.Units.Count == 0)
        {
            string[] army = TriesVehicles ? [.. Roster.Mechs, .. Roster.Wheeled, .. Roster.Soldiers, .. Roster.Aircraft, "t72b", "su100", "gepard"] : ["t34_85", "is3", "ru251"];
            foreach (TeamManager.Team team in (TeamManager.Team[])[TeamManager.Team.blue, TeamManager.Team.red])
                mode.LineUp(team, CommanderSteps.HomeOf(team), whim.Range(1, 6), [.. Enumerable.Range(0, 3).Select(_ => whim.Pick(army))]);
            game.StartBattle(mode);
        }
        else if (whim.Chance(0.05f))
        {
            Button[] buttons = [screen.SelectAllButton, screen.FocusButton, screen.AttackButton, screen.TakeControlButton, screen.RedTeamButton, screen.BlueTeamButton];
            // While a single unit is under direct control, the step gives it back and presses
            // nothing else.
            if (mode.ActedPawn.Get() is not null)
                mode.StopActPawn();
            else if (whim.Chance(0.7f))
                game.Click(whim.Pick([.. buttons.Where(game.IsSeen)]));
            else
                game.RightClick(CommanderSteps.Middle);
        }
    }

    private void Fight(AbstractBattlePlayer me)
    {
        Vector3 place = me.Vehicle!.GetPosition();
        AbstractBattlePlayer? enemy = GameModeManager.Instance.GetBattlePlayerList().Where(other => other.IsAlive && other.GetTeam() != me.GetTeam())
            .MinBy(other => Vector3.DistanceSquared(other.Vehicle!.GetPosition(), place));
        if (enemy is null || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        // Aims one unit above the position of the enemy.
        Vector3 target = enemy.Vehicle!.GetPosition() + Vector3.UnitY;
        // The distance is measured to the enemy, but the bearing to the next corner of the way, so
        // the vehicle steers round obstacles and still stops by its distance from the enemy.
        float distance = Vector3.Distance(target, place), bearing = TurnTo(place, me.Vehicle.GetRotation(), NextCorner(place, target)).X;
        // At 0.003 per step of 0.1 seconds this comes about every half minute, and three seconds
        // in reverse can free a vehicle that is stuck.
        if (whim.Chance(0.003f))
            _backOffUntil = game.Host.Now + 3;
        bool isBacking = game.Host.Now < _backOffUntil;
        // With a bearing of 60 degrees the vehicle turns on the spot, with 20 it drives and turns,
        // and with 5 it drives straight on.
        Hold(Key.W, !isBacking && distance > StopAt && MathF.Abs(bearing) < 45);
        Hold(Key.S, isBacking);
        Hold(Key.A, bearing < -10);
        Hold(Key.D, bearing > 10);

        if (game.Host.Service<DisplayService>().Display.Cursor != CursorMode.Locked)
            return;

        // Measured from the camera rather than the vehicle, because the mouse turns the view. A
        // miss of 2 degrees to the right becomes a movement of 8 pixels.
        Vector2 miss = TurnTo(camera.Transform.Position, camera.Transform.Rotation, target);
        _devices.Queue(new InputEvent(InputEventKind.MouseMove) { Delta = miss * PixelsPerDegree });
        if (whim.Chance(0.01f))
            _devices.Queue(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, whim.Range(-2, 3)) });
        // The miss dates from before the mouse movement queued above, so the view must already
        // have been within 2 degrees.
        if (distance < FireWithin && miss.Length() < 2 && whim.Chance(0.2f))
        {
            _devices.Queue(new InputEvent(InputEventKind.MouseDown));
            // Lets the game see the button down before it goes up. A step with a shot therefore
            // lasts twice as long.
            game.Run(Reaction);
            _devices.Queue(new InputEvent(InputEventKind.MouseUp));
        }
    }

    private Vector3 NextCorner(Vector3 from, Vector3 to)
    {
        // The path is kept between steps and renewed when used up or one time in twenty, so it may
        // lead to where the enemy was a moment ago.
        if (_way.Corners.Count == 0 || whim.Chance(0.05f))
            NavMesh.CalculatePath(from, to, ~0, _way);
        // Drops corners already reached, including the first if the path begins at the vehicle
        // itself. Without any corner left, the way leads straight to the target.
        while (_way.Corners.Count > 0 && Vector3.Distance(_way.Corners[0], from) < CornerReached)
            _way.Corners.RemoveAt(0);
        return _way.Corners.Count > 0 ? _way.Corners[0] : to;
    }

    /// <summary>Angles to a target, to the right and upwards, in degrees.</summary>
    private static Vector2 TurnTo(Vector3 from, Quaternion facing, Vector3 target)
    {
        Vector3 now = Turn.Angles(facing), wanted = Turn.Angles(Turn.Look(target - from));
        // Y holds the turn to the right. X grows downwards, hence the minus.
        return new Vector2(Turn.Delta(now.Y, wanted.Y), -Turn.Delta(now.X, wanted.X));
    }

    private void Hold(Key key, bool isDown)
    {
        // Add and Remove tell whether the set changed, so asking for the same state in every step
        // queues no repeated events.
        if (isDown ? _held.Add(key) : _held.Remove(key))
            _devices.Queue(new InputEvent(isDown ? InputEventKind.KeyDown : InputEventKind.KeyUp) { Code = (int)key });
    }
}
