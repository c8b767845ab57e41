namespace Vantrel.Core;

// The queue of lines: which of them wait, which are dropped, and which one is heard.
public sealed partial class CrewVoiceManager
{
    private const int MAX_VOICE_QUEUE = 8;

    private readonly List<QueuedVoice> _voiceQueue = [];
    private readonly Lifetime _line = new();
    private QueuedVoice? _currentEntry;
    private bool _pumpRunning;

    /// <summary>Raised when a line starts to play.</summary>
    public StableEvent<QueuedVoice> OnLineStarted { get; } = new();

    /// <summary>Raised when the crew is silenced: its last line no longer matters.</summary>
    public StableEvent OnDismissed { get; } = new();

    /// <summary>Priority of the four results of a shot: the better news replaces the lesser. -1 for all other lines.</summary>
    private static int OutcomePriority(CrewVoiceType type) => type switch
    {
        CrewVoiceType.ArmorRicochet => 0,
        CrewVoiceType.ArmorNotPierced => 1,
        CrewVoiceType.ArmorPierced => 2,
        CrewVoiceType.EnemyKilled => 3,
        _ => -1
    };

    /// <summary>Whether a line is obsolete once the enemy is dead.</summary>
    private static bool IsOvertakenByKill(CrewVoiceType type) =>
        type is CrewVoiceType.ArmorRicochet or CrewVoiceType.ArmorPierced or CrewVoiceType.ArmorNotPierced or CrewVoiceType.EnemyOnFire;

    private void Request(CrewVoiceType type, int? value, bool isForced) => PlayVoiceCore(type, value, isForced).Forget("A line of the crew");

    private async Task PlayVoiceCore(CrewVoiceType type, int? value, bool isForced)
    {
        if (curCrewVoiceData is null)
            return;

        if (type == CrewVoiceType.VehicleDestroyed)
        {
            DropAll();
            isForced = true;
        }
        else if (!_choice.IsForced && !Settings.IsVoiceEnabled((int)type))
        {
            return;
        }

        if (await Resolve(curCrewVoiceData, type, value ?? 0) is not { } entry)
            return;

        if (entry.ParamName is null && value is not null)
            GameLog.Error(LogModule.Audio, $"CrewVoiceManager.PlayVoice: {type} is not parameterized — use the parameterless overload.");
        if (entry.ParamName is null != value is null)
            return;

        if (type == CrewVoiceType.EnemyKilled)
            DropOvertaken();

        if (isForced)
            Interrupt(entry);
        else if (Lines[(int)type].IsQueueable ? MakeRoomFor(entry) : !_pumpRunning)
            Enqueue(entry, _voiceQueue.Count);
    }

    private async Task PreviewVoiceCore(CrewVoiceType type)
    {
        if (await Resolve(VoiceForAll, type, CrewSubtitles.ValuesOf(type).First()) is { } entry)
            Interrupt(entry);
    }

    /// <summary>Finds the sound of a line in a voice pack; null if there is none.</summary>
    private async Task<QueuedVoice?> Resolve(DynamicResourceProxy<BaseCrewVoiceData, CrewVoiceDescription>? voice, CrewVoiceType type, int value)
    {
        if (voice is null || await voice.AsyncLoadAsset() is not CrewSndxVoiceData pack || (uint)type >= Lines.Length)
            return null;

        SoundEventRef sound = EventOf(pack, type);
        return sound.IsEmpty ? null : new QueuedVoice(type, sound, ParameterOf(type), value);
    }

    /// <summary>
    /// Removes waiting lines that the new one replaces, or the oldest if there are too many. False if the same line is waiting, or if better
    /// or equal news is waiting or being spoken.
    /// </summary>
    private bool MakeRoomFor(QueuedVoice entry)
    {
        if (_voiceQueue.Exists(waiting => waiting with { Type = entry.Type } == entry))
            return false;

        if (OutcomePriority(entry.Type) is >= 0 and var priority)
        {
            if (_currentEntry is { } heard && OutcomePriority(heard.Type) >= priority || _voiceQueue.Exists(waiting => OutcomePriority(waiting.Type) >= priority))
                return false;
            _voiceQueue.RemoveAll(static waiting => OutcomePriority(waiting.Type) >= 0);
        }

        if (_voiceQueue.Count >= MAX_VOICE_QUEUE)
            _voiceQueue.RemoveAt(0);
        return true;
    }

    private void Interrupt(QueuedVoice entry)
    {
        // Enqueue the line before the present one is stopped: the end of a line starts the next one in the queue.
        bool isSpeaking = _pumpRunning;
        Enqueue(entry, 0);
        if (isSpeaking)
            _line.End();
    }

    private void Enqueue(QueuedVoice entry, int index)
    {
        _voiceQueue.Insert(index, entry);
        if (!_pumpRunning)
            PumpAsync().Forget("The voices of the crew");
    }

    /// <summary>Drops lines that a kill makes obsolete. Called at the kill and at its report: the last hit may be counted in between.</summary>
    private void DropOvertaken()
    {
        _delayedVoices.RemoveAll(static waiting => IsOvertakenByKill(waiting.Type));
        _voiceQueue.RemoveAll(static waiting => IsOvertakenByKill(waiting.Type));
    }

    private void DropAll()
    {
        _voiceQueue.Clear();
        _delayedVoices.Clear();
    }

    private async Task PumpAsync()
    {
        _pumpRunning = true;
        try
        {
            while (_voiceQueue.Count > 0)
            {
                QueuedVoice entry = _voiceQueue[0];
                _voiceQueue.RemoveAt(0);
                _currentEntry = entry;
                await PlayOnceAsync(entry, _line.Begin());
            }
        }
        finally
        {
            (_pumpRunning, _currentEntry) = (false, null);
        }
    }

    private async Task PlayOnceAsync(QueuedVoice entry, CancellationToken token)
    {
        SndxManager sounds = SndxManager.Instance;
        (SoundInstance sound, bool isReady) = await sounds.AsyncWarmupEvent(entry.EventRef, Transform.Position, token);
        if (!isReady)
            return;

        try
        {
            if (entry.ParamName is { } parameter)
                sound.SetParameter(parameter, entry.ParamValue);
            sound.Start();
            OnLineStarted.Invoke(entry);
            do
                await Frame.Next();
            while (!token.IsCancellationRequested && sounds.IsPlaying(sound));
        }
        finally
        {
            sounds.StopReleaseEvent(sound, isImmediate: true);
        }
    }

    public readonly record struct QueuedVoice(CrewVoiceType Type, SoundEventRef EventRef, string? ParamName, float ParamValue);
}
