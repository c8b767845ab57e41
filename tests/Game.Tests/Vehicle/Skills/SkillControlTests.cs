/*
 * Plays short scenes in a headless game to check that skills answer to a player's input and that a
 * mech's shield keeps a shell off it. Both tests work through one WeaponFixture, which spawns the
 * vehicles, turns the view and launches shells until Dispose ends it. The first test goes through
 * the real input path, the N key or a queued touch; the second releases the skill directly.
 */
using System.Numerics;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle.Skills;

/// <summary>The skills of the game's own vehicles, used by a player.</summary>
public sealed class SkillControlTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_skill_is_called_by_its_key_or_by_a_finger(bool isTouch)
    {
        if (isTouch)
            CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        HeadlessGame game = _field.Game;
        var aim = new Vector3(0, 0, 80);
        VehicleInitSystem friend = _field.Bot("t80u", aim + new Vector3(8, 0, 0), TeamManager.Team.red);
        // The t80u must stay last: its skill takes over the friend, and the steps after the loop
        // start from inside that tank.
        foreach (string guid in (string[])["m26", "m60a1", "leopard2a4", "bastion", "kestrel", "t80u"])
        {
            BaseInitSystem.MainPlayer?.ManualDestroy();
            game.Run(0.2f);
            VehicleInitSystem player = _field.Player(guid);
            IPositiveSkill skill = TankUISkillComponent.SkillsOf(player).Single();
            _field.LookAt(player, aim);
            // With the cooldown finished by hand, a cooldown seen after the call shows that the
            // skill was really used.
            skill.CompleteCoolDown(1);

            Call();
            Assert.True(skill.IsInCd(), guid);
        }

        // The last skill has moved the player into the friend's tank. The same key or button leads back, although the friend has a skill of its own.
        game.Run(3);
        Assert.Same(friend, BaseInitSystem.MainPlayer);
        Call();
        Assert.False(PossessionService.IsActive);

        void Call()
        {
            if (isTouch)
            {
                Vector2 button = game.MiddleOf(game.Screen<TankUICtrl>().GetView()!.skillGroup.GetLogicalDescendants().OfType<CommonTouchBar>().First(game.IsSeen));
                // Down and up are queued 0.1 s apart, so the button sees them in different frames.
                game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.TouchDown) { Position = button });
                game.Run(0.1f);
                game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.TouchUp) { Position = button });
            }
            else
            {
                game.Press(Key.N);
            }

            game.Run(0.2f);
        }
    }

    [Theory]
    [InlineData("bastion")]
    [InlineData("kestrel")]
    public void A_mech_s_shield_stops_a_shell_that_would_have_hit_it(string guid)
    {
        VehicleInitSystem mech = _field.Player(guid), enemy = _field.Bot("is3", new Vector3(20, 0, 100));
        List<BulletApplyDamageInfo> hits = WeaponFixture.HitsOf(enemy);
        BulletData shot = enemy.vehicleComponents.mainTankFire!.bulletDataList.OfType<PenetrateBullet>().First();
        Vector3 body = mech.GetBotPoint()!.Position;
        _field.LookAt(mech, body + Vector3.UnitZ * 500);
        Assert.True(TankUISkillComponent.SkillsOf(mech).Single().TryReleaseSkill());
        _field.Game.Run(1);

        // The shell starts 60 m in front of the mech and flies back at it. A hit 4 to 9 m ahead of
        // the body means the shield; a hit on the hull would lie nearer to zero.
        _field.Await(_field.Launch(enemy, shot, body + Vector3.UnitZ * 60, -Vector3.UnitZ));
        _field.Game.Run(0.5f);
        Assert.InRange(Assert.Single(hits).hitPoint.Z - body.Z, 4, 9);
        Assert.All(mech.referenceManager!.InternalModules, static module => Assert.Equal(module.Component!.MaxHitPoint, module.Component.CurrentHitPoint));
    }
}
