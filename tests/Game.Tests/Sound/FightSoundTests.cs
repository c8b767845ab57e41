using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;
using static Vantrel.Core.CrewVoiceManager;

namespace Vantrel.Tests.Sounds;

/// <summary>Sounds and rumble in a battle.</summary>
public sealed class FightSoundTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData("t71", 3, 0)]
    [InlineData("t34_85", 0, 1)]
    public void The_end_of_each_loading_is_heard_once_also_when_the_player_has_chosen_another_shell(string tank, int first, int afterChoice)
    {
        AudioService audio = Game.Host.Service<AudioService>();
        TankFire gun = _field.Player(tank).vehicleComponents.mainTankFire!;

        // Only the last half second of the first shell's reload is left.
        Assert.Equal(first, CountIn(30));
        gun.SelectBullet(1);
        Assert.Equal(afterChoice, CountIn(15));

        int CountIn(float seconds)
        {
            (int heard, bool isPlaying) = (0, false);
            for (float time = 0; time < seconds; time += 0.02f)
            {
                Game.Run(0.02f);
                bool wasPlaying = isPlaying;
                isPlaying = audio.PlayingEvents.Contains("weapons/reload");
                heard += isPlaying && !wasPlaying ? 1 : 0;
            }

            return heard;
        }
    }

    [Fact]
    public void A_fight_rumbles_does_not_clip_and_its_kills_are_not_reported_as_mere_hits()
    {
        InputDevices devices = Game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
        AudioService audio = Game.Host.Service<AudioService>();
        var recorder = new SoundRecorder();
        audio.Output = recorder;
        VehicleInitSystem? enemy = null;
        var saidOfTheDead = new List<CrewVoiceType>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line =>
        {
            if (enemy?.IsDestroyed == true)
                saidOfTheDead.Add(line.Type);
        });
        VehicleInitSystem player = _field.Player("tiger_e");
        TankFire gun = player.vehicleComponents.mainTankFire!;

        // Delayed lines are checked four times a second, and the kills fall between these checks. Some vehicles burn for a while first.
        for (int round = 0; round < 5; round++)
        {
            saidOfTheDead.Clear();
            enemy = _field.Bot("pt76", new Vector3(round * 8 - 16, 0, 60));
            enemy.VehicleBuffContainer!.RemoveBuff(enemy.VehicleBuffContainer.GetBuff<GodModeBuff>(), interrupted: true);
            for (int shot = 0; shot < 8 && !enemy.IsDestroyed; shot++)
            {
                _field.LookAt(player, enemy.GetPosition() + new Vector3((shot % 3 - 1) * 0.4f, 1.2f, 0));
                Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
                Game.Run(2 + round * 0.06f);
                gun.Fire();
                Game.RunUntil(() => devices.CurrentGamepad!.Motors.Low > 0, atMostSeconds: 0.2f);
                for (int frame = 0; frame < 150; frame++)
                {
                    Game.Run(0.02f);
                    Assert.InRange(audio.PlayingEvents.Count(name => name.StartsWith("voice-")), 0, 1);
                }
            }

            Game.Run(1);
            Assert.Contains(CrewVoiceType.EnemyKilled, saidOfTheDead);
            Assert.DoesNotContain(CrewVoiceType.ArmorPierced, saidOfTheDead);
        }

        Assert.InRange(recorder.Samples.Max(MathF.Abs), 0.3f, 0.999f);
    }
}
