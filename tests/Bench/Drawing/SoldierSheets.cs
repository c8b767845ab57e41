/*
 * Poses soldiers on the proving ground and writes one PNG for each name in --sheets, with its
 * pictures side by side. A setup starts with Clear, places men with Stand, poses them through
 * Move, Aim and Play, and is captured by Shot; Row does all of this for a line of men. The sheet
 * methods are lazy, so a picture is captured before the next Clear destroys its men. They share
 * _battle, _standing and _ground, and Run has to set the battle and the ground before it
 * enumerates a sheet.
 */
using System.Numerics;
using Vantrel.Bench.World;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.Infantry.Pose;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.Drawing;

/// <summary>Pictures of soldiers, their weapons and their gaits, for people to look at.</summary>
internal sealed class SoldierSheets : Benchmark
{
    /// <summary>
    /// The men now in the scene. Clear destroys only what is listed here, so a man left out would
    /// show up in later pictures.
    /// </summary>
    private readonly List<Mannequin> _standing = [];
    private DrawnBattle _battle = null!;
    /// <summary>
    /// The point on the ground that places of men and camera points are relative to.
    /// </summary>
    private Vector3 _ground;

    public override string Name => "soldiers";
    public override string Summary => "sheets of soldiers: --sheets men,weapons,gaits,reloads, --folder FOLDER, --width N";

    public override void Run(Options options)
    {
        int width = (int)options.Number("--width", 640);
        using DrawnBattle battle = _battle = new DrawnBattle(new Int2(width, width * 9 / 16), "proving-ground");
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        battle.Show(WeatherAPI.ClearSky, hour: 14);
        _ground = DrawnBattle.OnGround(0, 0);
        foreach (string sheet in (options.Text("--sheets") ?? "men,weapons,gaits,reloads").Split(','))
        {
            // A name that matches none of the first three gives the reload pictures, saved under
            // that name.
            IEnumerable<PixelBlock> pictures = sheet switch { "men" => Men(), "weapons" => Weapons(), "gaits" => Gaits(), _ => Reloads() };
            File.WriteAllBytes(Path.Combine(options.Text("--folder") ?? ".", $"{sheet}.png"), SkySheets.SideBySide([.. pictures]).ToPng());
        }
    }

    private IEnumerable<PixelBlock> Men()
    {
        // The same six men from two sides. The weapon index steps by three and wraps at ten, which
        // gives 4, 7, 0, 3, 6 and 9, so no two men in a row carry the same one.
        foreach (float heading in (float[])[150, -25])
            yield return Row(6, 0.85f, heading, (man, _) => man.Play(1), i => Roster.Soldiers[i], i => Roster.Weapons[(i * 3 + 4) % 10]);

        // Show a soldier as the player's camera sees him, firing from the hip and aiming, and then from the front.
        foreach ((string soldier, string weapon) in ((string, string)[])[("brandt", "mp40"), ("sokolov", "svt40")])
        {
            Clear();
            // One pose serves all three shots, since a man's animation advances only through Play.
            // At heading 0 he looks along positive Z, so the first two cameras, at negative Z,
            // stand behind him and the third in front.
            Stand(soldier, weapon, 0, 0).Play(1);
            yield return Shot(new(0.35f, 1.72f, -2), new(0.35f, 1.6f, 0), 65);
            yield return Shot(new(0.45f, 1.67f, -0.8f), new(0.45f, 1.62f, 0), 58);
            yield return Shot(new(-0.75f, 1.55f, 1.1f), new(0.05f, 1.4f, 0.2f), 36);
        }

        // The first three men stand and the last two crouch. They aim at pitches of -60 and 75 in
        // both stances, and the middle man aims level but 90 degrees aside.
        yield return Row(5, 1.1f, 90, static (man, i) => Aim(man, i < 3 ? EArmyMoveState.Idle : EArmyMoveState.Crouch, ((float[])[-60, 75, 0, -60, 75])[i], i == 2 ? -90 : 0));

        // A soldier who walks sideways turns his legs towards his direction, and aims across it.
        foreach (float heading in (float[])[-90, 90])
        {
            Clear();
            Mannequin man = Stand("gromov", "dp27", 0, heading);
            man.Move(EArmyMoveState.Walk, new Vector2(0, 4));
            // The yaw is relative to the body, so the negated heading cancels it: at heading 90 a
            // yaw of -90 aims straight away from the camera while the legs walk across the
            // picture.
            man.Aim(0, -heading);
            man.Play(1.1f);
            yield return Shot(new(0.35f, 1.72f, -2), new(0.35f, 1.3f, 0), 50);
        }

        Clear();
        Stand("aliev", "tt33", 0, 0).Play(1);
        yield return Shot(new(-0.75f, 1.5f, 1.1f), new(0.05f, 1.35f, 0.2f), 36);

        static void Aim(Mannequin man, EArmyMoveState state, float pitch, float yaw)
        {
            man.Move(state);
            man.Aim(pitch, yaw);
            man.Play(1);
        }
    }

    private IEnumerable<PixelBlock> Weapons()
    {
        // Pictures 0 to 9 show each weapon once. Pictures 10 and 11 show weapons 0 and 1 again
        // from their other side, with the man turned round and the camera moved across.
        for (int i = 0; i < 12; i++)
        {
            Clear();
            Stand(Roster.Soldiers[i % 6], Roster.Weapons[i % 10], 0, i < 10 ? 90 : -90).Play(1);
            yield return Shot(new(i < 10 ? 0.5f : -0.5f, 1.62f, -1.7f), new(i < 10 ? 0.36f : -0.3f, 1.44f, 0), 28);
        }
    }

    private IEnumerable<PixelBlock> Gaits()
    {
        (EArmyMoveState State, Vector2 Velocity, float Heading, float Seconds)[] gaits =
        [
            (EArmyMoveState.Walk, new(0, 4.2f), 90, 0.066f), (EArmyMoveState.Run, new(0, 6.5f), 90, 0.058f), (EArmyMoveState.Run, new(0, 6.5f), 0, 0.116f),
            (EArmyMoveState.Walk, new(0, -3), 90, 0.066f), (EArmyMoveState.Walk, new(-4, 0), 0, 0.132f), (EArmyMoveState.Crouch, new(0, 2), 90, 0.08f), (EArmyMoveState.Crouch, new(1.9f, 0), 0, 0.16f)
        ];
        foreach ((EArmyMoveState state, Vector2 velocity, float heading, float seconds) in gaits)
        {
            yield return Row(5, 1.1f, heading, (man, i) =>
            {
                man.Move(state, velocity);
                // One second lets the gait settle, then each man is a little further on: at 0.066
                // the five stand at 1, 1.066, 1.132, 1.198 and 1.264 seconds, which spreads one
                // stride over the row.
                man.Play(1 + i * seconds);
            });
        }

        foreach (EArmyMoveState state in (EArmyMoveState[])[EArmyMoveState.Jump, EArmyMoveState.Slide])
        {
            yield return Row(5, 1.1f, 90, (man, i) =>
            {
                man.Move(state);
                man.Moves.OnMoveStateChanged(EArmyMoveState.Run, state, default);
                // The squared index puts the moments close together at the start, where the pose
                // changes fastest: 0.06, 0.11, 0.26, 0.51 and 0.86 seconds.
                man.Play(0.06f + i * i * 0.05f);
            });
        }
    }

    /// <summary>
    /// Each weapon gets three rows of three men, nine moments of its reload in order. The shares
    /// are on the same scale as the weapon's detach and attach times.
    /// </summary>
    private IEnumerable<PixelBlock> Reloads() =>
        from weapon in (string[])["stg44", "tt33", "dp27"]
        from shares in (float[][])[[0.1f, 0.22f, 0.32f], [0.46f, 0.64f, 0.72f], [0.83f, 0.89f, 0.97f]]
        select Row(3, 0.95f, -125, (man, i) =>
        {
            WeaponMainPropertyData numbers = man.Data.mainPropertyData;
            // Poses the man no later than the moment the magazine comes off, so that it can be
            // hung on the hand where the hand takes hold of it. If that moment were 0.3, a share
            // of 0.46 would be posed at 0.3 here and at 0.46 below.
            man.Animator.Play("EmptyReload", ArmyAnimationController.LAYER_UPPER_BODY, Math.Min(shares[i], numbers.magazineDetachTime));
            // Frees the hands from the IK that holds them on the weapon, so that they follow the
            // reload animation.
            man.Rig.SetHandIKWeights(0, 0);
            man.Rig.LateUpdate(1);
            // A step of zero applies the pose without moving time on.
            man.Play(0);
            // Before the detach time and after the attach time the magazine stays on the weapon.
            if (shares[i] >= numbers.magazineDetachTime && shares[i] <= numbers.magazineAttachTime)
                man.Weapon.Find(man.Slot.magazinePath)!.SetParent(man[HumanBone.LeftHand]);
            man.Animator.Play("EmptyReload", ArmyAnimationController.LAYER_UPPER_BODY, shares[i]);
            man.Play(0);
        }, weapon: _ => weapon, height: 1.3f);

    /// <summary>
    /// Centres the men on the ground point and moves the camera back with the length of the row:
    /// five men 1.1 apart stand at -2.2, -1.1, 0, 1.1 and 2.2, seen from 5.775 away.
    /// </summary>
    private PixelBlock Row(int count, float apart, float heading, Action<Mannequin, int> pose, Func<int, string>? soldier = null, Func<int, string>? weapon = null, float height = 0.95f)
    {
        Clear();
        for (int i = 0; i < count; i++)
            pose(Stand(soldier?.Invoke(i) ?? "brandt", weapon?.Invoke(i) ?? "stg44", (i - (count - 1) / 2f) * apart, heading), i);
        return Shot(new(0, 1.6f, -count * apart * 1.05f), new(0, height, 0), 30);
    }

    private Mannequin Stand(string soldier, string weapon, float aside, float heading)
    {
        _battle.Unseen(game => _standing.Add(new Mannequin(game, soldier, _ground + Vector3.UnitX * aside).Take(weapon)));
        Mannequin man = _standing[^1];
        man.Root.Rotation = Turn.Euler(0, heading, 0);
        man.Aim(0);

        // The scene's frames must not advance the animation.
        man.Animator.KeepsStateWhenOff = true;
        // Comes after KeepsStateWhenOff, since turning the animator off would otherwise lose the
        // state that Play goes on from.
        man.Animator.Enabled = false;
        return man;
    }

    private void Clear()
    {
        // Destroyed at once, so that no man of the last setup is left in the next picture.
        _standing.ForEach(static man => man.Root.Object.DestroyNow());
        _standing.Clear();
    }

    /// <summary>
    /// The near plane is close because some cameras stand less than a unit from the soldier. Both
    /// lens values are set for each shot, so none carries over from the one before.
    /// </summary>
    private PixelBlock Shot(Vector3 from, Vector3 at, float fieldOfView)
    {
        (_battle.Camera.FieldOfView, _battle.Camera.Near) = (fieldOfView, 0.1f);
        _battle.Look(_ground + from, _ground + at);
        _battle.Draw(1);
        return _battle.Capture();
    }
}
