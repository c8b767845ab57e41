using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Sounds;

public sealed class SoundFrontTests
{
    private static readonly SoundEventRef Gun = SoundEventRef.Named("weapons/gun-medium");

    private static AudioService Audio => SceneHost.Current.Service<AudioService>();

    [Fact]
    public void Every_battle_leaves_the_garage_as_it_was()
    {
        using var field = new Battlefield();
        Task entering = GarageManager.Instance.AsyncEnterGarage();
        field.Game.RunUntil(() => entering.IsCompleted, atMostSeconds: 60);
        GarageVisit.WaitForVehicle(field.Game);
        field.Game.Run(3);
        string[] sounds = [.. Audio.PlayingEvents.Order()];
        Assert.Equal(["backgrounds/garage"], sounds);   // no engine runs in the garage
        Assert.True(Audio.HeardVoiceCount > 0, "the garage is silent");

        for (int battle = 0; battle < 2; battle++)
        {
            field.Enter(new PlainMode());
            Assert.False(Audio.IsMuted);
            OfflineBotBattlePlayer bot = field.Spawn(1, TeamManager.Team.red, new Vector3(0, 60, 0));
            bot.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
            field.Leave();
            GarageVisit.WaitForVehicle(field.Game);
            field.Game.Run(3);
            Assert.Equal(sounds, Audio.PlayingEvents.Order());
        }

        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Buttons_click()
    {
        using HeadlessGame game = GarageVisit.Begin();
        SndxManager.Instance.SetVCAVolume(SndxVCAConst.BACKGROUNDS, 0);
        SndxManager.Instance.SetVCAVolume(SndxVCAConst.ENGINES, 0);
        game.Run(2);
        var recorder = new SoundRecorder();
        Audio.Output = recorder;
        game.Run(0.5f);
        Assert.Equal(0, SoundAnalysis.Peak(recorder.Samples.Ear(0)));
        game.Click(game.View<GaragePanel_ViewBinding>().AmmunitionButton);
        game.Run(0.2f);
        Assert.InRange(SoundAnalysis.Peak(recorder.Samples.Ear(0)), 0.05f, 0.3f);
    }

    [Fact]
    public void Sounds_are_kept_for_the_next_who_needs_them_but_not_too_many()
    {
        using var field = new Battlefield();
        SndxEventPool pool = SndxEventPool.Instance;
        SoundInstance[] shots = [.. Enumerable.Range(0, 9).Select(_ => pool.Rent(Gun))];
        foreach (SoundInstance shot in shots)
            shot.Start();
        field.Game.Run(0.1f);
        foreach (SoundInstance shot in shots)
            pool.Return(Gun, shot, isImmediate: false);
        Assert.Equal(8, shots.Count(shot => shot.IsValid));
        Assert.DoesNotContain(pool.Rent(Gun), shots);   // the returned sounds still fade out

        field.Game.Run(1);
        Assert.Equal(shots[0], pool.Rent(Gun));
        pool.Clear();
        Assert.All(shots[1..], shot => Assert.False(shot.IsValid));
        Assert.True(shots[0].IsValid, "whoever has it may keep it");
    }

    [Fact]
    public void What_no_bank_holds_is_silent_and_reported()
    {
        using var field = new Battlefield();
        var missing = new SoundEventRef(Guid.Empty.ToString());
        bool isCalled = false;
        SndxManager.Instance.PostEvent(missing, Vector3.Zero, _ => isCalled = true, CancellationToken.None);
        SndxManager.Instance.PostEvent(default, Vector3.Zero, _ => isCalled = true, CancellationToken.None);
        field.Game.Run(0.1f);
        Assert.False(isCalled);
        Assert.Contains(missing.guid, Assert.Single(field.Game.Errors));

        // A gun without a sound of its own uses one for its calibre.
        BulletData shell = new PenetrateBullet { caliber = 85 };
        BulletSndxSound? instead = SndxCompatibleManager.Instance.GetBulletSound(NationType.PL, shell);
        Assert.Equal(Gun, instead?.exteriorFireEvent);

        // A missile must not sound like a gun of its calibre.
        instead = SndxCompatibleManager.Instance.GetBulletSound(NationType.PL, new ATGMBullet { caliber = 85 });
        Assert.Equal(SoundEventRef.Named("weapons/launch"), instead?.exteriorFireEvent);
    }

    [Fact]
    public void Effects_are_heard_where_they_are_seen()
    {
        using var field = new Battlefield();
        PoolResource? pack = null;
        SimpleResourceManager.Instance.LoadAsset<PoolResource>("standard.pooldata", loaded => pack = loaded);
        field.Game.RunUntil(() => pack is not null, atMostSeconds: 10);
        var sounds = new List<SndxPlayComponent>();
        foreach (SpawnRes effect in pack!.spawnReses)
            effect.spawnObject!.Collect(sounds, inactive: true);
        Assert.True(sounds.Count > 10);
        Assert.All(sounds, sound => Assert.True(SoundBankManager.Instance.TryGetSoundBankConfig(sound.eventReference, out _)));

        PoolManager.Initialize();
        var recorder = new SoundRecorder();
        Audio.Output = recorder;
        Audio.PlaceListener(Vector3.Zero, Quaternion.Identity);
        field.Game.RunUntil(() => PoolManager.CreateObject("Explosion_Middle", new Vector3(30, 0, 0)) is not null, atMostSeconds: 10);
        field.Game.Run(1);
        Assert.True(SoundAnalysis.Level(recorder.Samples.Ear(1)) > 1.5f * SoundAnalysis.Level(recorder.Samples.Ear(0)), "it is on the right");
        field.Game.Run(8);
        Assert.Equal(0, Audio.VoiceCount);
    }
}
