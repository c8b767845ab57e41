namespace Vantrel.Core;

/// <summary>Description of a voice pack for lists.</summary>
public sealed class CrewVoiceDescription(LocalizedName name, NationType nationType, string guid) : DynamicResourceDescription
{
    /// <summary>Display name in the present language.</summary>
    public string voiceName => name.GetDisplayName();
    public NationType nationType { get; } = nationType;
    public string guid { get; } = guid;
}

/// <summary>Lets the crew of the local player's unit speak: knows the voice packs, chooses one, and plays its lines one after another.</summary>
public sealed partial class CrewVoiceManager : IManager<CrewVoiceManager>
{
    public static readonly SoundEventRef KillVfxSoundEvent = new("f4112cfb-edf6-48c4-8813-10b64027ac99");

    private const NationType LastResort = NationType.US;
    private const int KillLineMilliseconds = 500;
    private const float KillSoundSeconds = 1;

    private readonly List<DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>> _allCrewVoices = [];
    private readonly Dictionary<BaseCrewVoiceData, DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>> _packOf = [];
    private readonly List<DelayedVoice> _delayedVoices = [];

    /// <summary>The parameters of the last choice of a pack.</summary>
    private (NationType Nation, CrewData? Commander, bool IsForced) _choice;

    /// <summary>The settings that are observed.</summary>
    private SoundSetting? _followed;

    /// <summary>The voice pack of the crew, which is silent while this is null.</summary>
    public DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? curCrewVoiceData { get; private set; }

    private static SoundSetting Settings => CommonDataManager.Instance.GetSoundSetting();

    /// <summary>The voice pack for commanders who use none of their own: the player's choice, the pack of the nation, or a default.</summary>
    private DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? VoiceForAll =>
        FindVoiceByGuid(Settings.voiceOverrideGuid) ?? FindVoiceByNation(_choice.Nation) ?? FindVoiceByNation(LastResort);

    /// <summary>
    /// Adds a voice pack of a package. It is loaded by its name when it first speaks, and takes
    /// precedence over others with its GUID.
    /// </summary>
    public void AddExternalVoiceData(BaseCrewVoiceData? voice, string loadName)
    {
        if (voice is not CrewSndxVoiceData)
            return;

        CrewVoiceDescription description = Describe(voice);
        int known = _allCrewVoices.FindIndex(other => other.GetDescription().guid == description.guid);
        _allCrewVoices.Insert(known < 0 ? _allCrewVoices.Count : known, _packOf[voice] = new(new BundleResourceSource<BaseCrewVoiceData>(loadName), description));
    }

    /// <summary>Removes a voice pack of a package. If the present crew uses it, the crew gets another one.</summary>
    public void RemoveExternalVoiceData(BaseCrewVoiceData voice)
    {
        if (!_packOf.Remove(voice, out DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? pack))
            return;

        _allCrewVoices.Remove(pack);
        pack.Release();
        if (curCrewVoiceData == pack)
            ChooseAgain();
    }

    public IReadOnlyList<DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>> GetAllCrewVoices() => [.. _allCrewVoices.DistinctBy(static voice => voice.GetDescription().guid)];

    /// <summary>The voice pack with this GUID, or null. An empty GUID stands for no choice, and gives null.</summary>
    public DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? FindVoiceByGuid(string guid) =>
        guid.Length > 0 ? _allCrewVoices.Find(voice => voice.GetDescription().guid == guid) : null;

    public DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? FindVoiceByNation(NationType nation) =>
        _allCrewVoices.Find(voice => voice.GetDescription().nationType == nation);

    /// <summary>Chooses the pack: the commander's own, or the one that the player wants for all, or that of the nation.</summary>
    /// <param name="defaultNation">The nation whose pack is the default.</param>
    /// <param name="commander">The crew's commander, or null.</param>
    /// <param name="isForce">Uses the commander's own voice, whatever the settings say.</param>
    public void Initialize(NationType defaultNation, CrewData? commander, bool isForce)
    {
        _choice = (defaultNation, commander, isForce);
        Follow(Settings);
        ChooseAgain();
    }

    /// <summary>Requests a line now. A forced one interrupts the line that plays.</summary>
    public void PlayVoice(CrewVoiceType type, bool forcePlay = false) => Request(type, null, forcePlay);

    /// <inheritdoc cref="PlayVoice(CrewVoiceType, bool)"/>
    public void PlayVoice(CrewVoiceType type, int paramValue, bool forcePlay = false) => Request(type, paramValue, forcePlay);

    public void PlayVoiceDelayed(CrewVoiceType type, int delayMs, bool forcePlay = false) =>
        _delayedVoices.Add(new DelayedVoice(GameTime.Now + delayMs / 1000f, type, null, forcePlay));

    public void PlayVoiceDelayed(CrewVoiceType type, int paramValue, int delayMs, bool forcePlay = false) =>
        _delayedVoices.Add(new DelayedVoice(GameTime.Now + delayMs / 1000f, type, paramValue, forcePlay));

    /// <summary>Lets the crew report a kill, and plays the sound that confirms it.</summary>
    public void PlayKillEffect(BaseInitSystem? killed)
    {
        if (Settings.IsVoiceEnabled((int)CrewVoiceType.EnemyKilled))
            DropOvertaken();
        PlayVoiceDelayed(CrewVoiceType.EnemyKilled, KillLineMilliseconds);
        PlayKillSoundDelayed(killed?.VehicleInfo?.GetRank(), Object.Token).Forget("The sound of a kill");
    }

    /// <summary>Silences the crew. The player's next unit chooses its own voice pack.</summary>
    public void Dismiss()
    {
        curCrewVoiceData = null;
        DropAll();
        _line.End();
        OnDismissed.Invoke();
    }

    /// <summary>Plays a line at once for the settings page, in the voice that is selected there, even if the line is switched off.</summary>
    public void PreviewVoice(CrewVoiceType type) => PreviewVoiceCore(type).Forget("Trying a voice");

    protected override void OnCreated()
    {
        base.OnCreated();
        _choice = (LastResort, null, false);
        foreach (CrewSndxVoiceData voice in GameRoot.GlobalCoreConfig.builtInCrewVoiceConfig.GetCrewVoiceList().OfType<CrewSndxVoiceData>())
            _allCrewVoices.Add(new(voice, Describe(voice)));
    }

    protected override void OnFirstFrame() => Listen(QuarterTickManager.Instance.OnTickEvent, RequestDue);

    protected override void OnRemoved()
    {
        Follow(null);
        DropAll();
        _line.End();
        base.OnRemoved();
    }

    private static CrewVoiceDescription Describe(BaseCrewVoiceData voice) => new(voice.voiceName, voice.nationType, voice.GetGuid());

    private static async Task PlayKillSoundDelayed(int? rank, CancellationToken token)
    {
        await Frame.Delay(KillSoundSeconds, token);
        LoadEventRet sound = await SndxManager.Instance.AsyncPostEvent(KillVfxSoundEvent, Vector3.Zero, token);
        if (rank is { } r)
            sound.Instance.SetParameter("VfxSize", r == 1 ? 0 : 5 * Math.Clamp((20f - r) / (1 - r), 0, 1));
        sound.Instance.Release();
    }

    private void Follow(SoundSetting? settings)
    {
        _followed?.OnVoiceOverrideChanged.RemoveListener(ChooseAgain);
        (_followed = settings)?.OnVoiceOverrideChanged.AddListener(ChooseAgain);
    }

    private void ChooseAgain()
    {
        SoundSetting settings = Settings;
        string own = _choice.IsForced || settings.commanderPriorityVoice.ToBool() ? _choice.Commander?.specialCrewVoiceGuid ?? "" : "";
        curCrewVoiceData = FindVoiceByGuid(own) ?? VoiceForAll;
    }

    private void RequestDue(float interval)
    {
        // The index is limited anew each time, since a request may remove other lines from the list.
        for (int i = _delayedVoices.Count - 1; i >= 0; i = Math.Min(i, _delayedVoices.Count) - 1)
        {
            DelayedVoice due = _delayedVoices[i];
            if (due.FireTime > GameTime.Now)
                continue;
            _delayedVoices.RemoveAt(i);
            Request(due.Type, due.ParamValue, due.ForcePlay);
        }
    }

    private readonly record struct DelayedVoice(float FireTime, CrewVoiceType Type, int? ParamValue, bool ForcePlay);
}
