using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Sounds;

public sealed class BankFileTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1);

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData("kill", null)]
    [InlineData("nothing", "Bank binary missing")]
    [InlineData("../sounds/kill", "Bank binary missing")]
    public void A_bank_may_be_a_plain_file_of_a_package_but_of_no_other_place(string guid, string? error)
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        SoundEventRef sound = CrewVoiceManager.KillVfxSoundEvent;
        SoundBankManager banks = SoundBankManager.Instance;
        banks.soundBankConfigs.Insert(0, new SoundBankConfig { soundBankName = "plain", guid = guid, isRawBinaryFile = true, eventRefList = [sound] });

        Assert.Equal(error is null, Await(banks.AsyncTryLoadEvent(sound)));
        Assert.Equal(error is null, _game.Host.Service<AudioService>().Create(sound.guid).IsValid);
        Assert.Equal(error is null ? 0 : 1, _game.Errors.Count(line => line.Contains(error ?? "")));
    }

    [Fact]
    public void A_package_that_is_renewed_brings_new_sounds_at_once_and_one_that_goes_leaves_none()
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        SoundEventRef before = CrewVoiceManager.KillVfxSoundEvent, added = new("added");
        SoundBankManager banks = SoundBankManager.Instance;
        SoundBankConfig[] versions = [.. new[] { before, added }.Select(static sound => new SoundBankConfig { soundBankName = "mod", guid = "kill", isRawBinaryFile = true, eventRefList = [sound] })];
        banks.soundBankConfigs.RemoveAll(bank => bank.eventRefList.Contains(before));
        foreach ((SoundBankConfig version, SoundEventRef sound) in versions.Zip([before, added]))
        {
            banks.AddExternalSoundBank(version);
            Assert.True(Await(banks.AsyncTryLoadEvent(sound)));
            banks.RemoveExternalSoundBank(version);
            Assert.False(Await(banks.AsyncTryLoadEvent(sound)));
        }
    }

    [Fact]
    public void A_sound_that_two_packages_bring_is_there_until_both_have_gone()
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        SoundEventRef sound = CrewVoiceManager.KillVfxSoundEvent;
        SoundBankManager banks = SoundBankManager.Instance;
        banks.soundBankConfigs.RemoveAll(bank => bank.eventRefList.Contains(sound));
        SoundBankConfig[] packages = [.. new[] { "one", "two" }.Select(name => new SoundBankConfig { soundBankName = name, guid = "kill", isRawBinaryFile = true, loadOnAwake = true, eventRefList = [sound] })];
        Array.ForEach(packages, banks.AddExternalSoundBank);
        _game.Run(2);
        foreach (SoundBankConfig package in packages)
        {
            Assert.True(_game.Host.Service<AudioService>().Create(sound.guid).IsValid);
            banks.RemoveExternalSoundBank(package);
        }

        Assert.False(_game.Host.Service<AudioService>().Create(sound.guid).IsValid);
    }

    [Fact]
    public void Nobody_waits_longer_than_fifteen_seconds_for_a_bank()
    {
        float start = GameTime.RealNow;
        Assert.False(Await(SoundBankManager.EndsInTime(new TaskCompletionSource().Task)));
        Assert.Equal(15, GameTime.RealNow - start, 0.1f);
    }

    [Fact]
    public void A_cached_bank_is_copied_once_and_lasts_until_another_build_runs()
    {
        string home = TestHome.NewFolder(), source = Path.Combine(home, "source.bank");
        File.WriteAllText(source, "old");
        var cache = new BankPersistentCache(home, "build 1");
        string?[] paths = Await(Task.WhenAll(cache.GetOrMaterializeAsync("a", source), cache.GetOrMaterializeAsync("a", source), cache.GetOrMaterializeAsync("../b", source)));
        string cached = Path.Combine(home, "BankCache", "a.bank");
        Assert.Equal(new[] { cached, cached, null }, paths);

        File.WriteAllText(source, "new");
        Assert.Equal("old", File.ReadAllText(Await(new BankPersistentCache(home, "build 1").GetOrMaterializeAsync("a", source))!));
        Assert.Equal("new", File.ReadAllText(Await(new BankPersistentCache(home, "build 2").GetOrMaterializeAsync("a", source))!));
        Assert.Null(Await(cache.GetOrMaterializeAsync("c", source + ".gone")));
        Assert.Equal(["a.bank", "build.guid"], Directory.GetFiles(Path.GetDirectoryName(cached)!).Select(Path.GetFileName).Order());
    }

    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, atMostSeconds: 20);
        return task.GetAwaiter().GetResult();
    }
}
