using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// What a scene sounds like: it plays the events of sound banks, hears them from where the listener is, and chooses the loudest
/// and most important if there are too many. Without a sound card everything goes on, only that nobody hears it.
/// </summary>
public sealed partial class AudioService : SceneService
{
    /// <summary>The group that all others belong to.</summary>
    public const string Master = "vca:/Master";

    /// <summary>So many voices can be heard at once.</summary>
    public const int MaxVoices = 64;

    /// <summary>What would be quieter than this is not mixed at all: 66 dB below full.</summary>
    internal const float MinAudibleGain = 0.0005f;

    /// <summary>What is heard already has to be this much quieter than another sound to fall silent for it.</summary>
    private const float VoiceStealingHysteresis = 1.25f;

    /// <summary>
    /// Seconds after which everything that plays hears anew how it should sound: every second frame at the usual rate. The mixer
    /// glides from one to the next. What has just been started does not wait for it.
    /// </summary>
    private const double RefreshTime = 0.03;

    /// <summary>Over so many refreshes the load is averaged.</summary>
    private const float Smoothing = 50;

    private readonly List<AudioListener> _listeners = [];
    private readonly List<PlayingSound> _sounds = [], _audible = [];
    private readonly Stack<PlayingSound> _idleSounds = new();
    private readonly Stack<Voice> _idleVoices = new();
    private readonly List<Voice> _endedVoices = [];
    private ListenerPose _ears = new(Vector3.Zero, Quaternion.Identity, Vector3.Zero);
    private bool _isPlacedByHand;

    // Since the last refresh: by the clock, and in game time.
    private double _waited, _passed;
    private IAudioOutput? _output;

    /// <summary>Silences everything. Time goes on.</summary>
    public bool IsMuted { get; set; }

    /// <summary>Holds every sound where it is.</summary>
    public bool IsPaused
    {
        get => Mixer.IsPaused;
        set => Mixer.IsPaused = value;
    }

    /// <summary>Where the sound goes. By default that is the sound card; in a scene with stepped time it is nowhere.</summary>
    public IAudioOutput Output
    {
        get => _output!;
        set
        {
            _output?.Dispose();
            _output = value;
            value.Start(Mixer);
        }
    }

    public Mixer Mixer { get; } = new();

    /// <summary>Voices that play, and those among them that can be heard.</summary>
    public int VoiceCount { get; private set; }
    public int HeardVoiceCount { get; private set; }

    /// <summary>The share of the scene's time that goes into deciding how everything sounds, 0 to 1.</summary>
    public float UpdateLoad { get; private set; }

    /// <summary>The names of all events that play, for people who wonder what they hear.</summary>
    public IEnumerable<string> PlayingEvents => _sounds.Where(static sound => sound.IsPlaying).Select(static sound => sound.Event.Sound.Name);

    /// <summary>Picks among the recordings of an event. The numbers of the game rules are no business of sounds.</summary>
    internal Rand Random { get; } = new(1);

    /// <summary>Something was started since the last refresh.</summary>
    internal bool NeedsRefresh { get; set; }

    protected internal override void OnStart() => Output = Host.IsStepped ? new NullOutput() : new StreamOutput(new SdlSoundCard());

    /// <summary>Makes a sound ready to be started. Who gets it gives it back with <see cref="SoundInstance.Release"/>.</summary>
    /// <param name="guid">The event's.</param>
    /// <returns>None, if no loaded bank holds the event.</returns>
    public SoundInstance Create(string guid)
    {
        if (!_events.TryGetValue(guid, out LoadedEvent? found))
            return default;

        if (!_idleSounds.TryPop(out PlayingSound? sound))
            sound = new PlayingSound(this);
        sound.Take(found);
        _sounds.Add(sound);
        return new SoundInstance(sound);
    }

    /// <summary>Sets where the player hears from, for this frame, whatever listeners there are.</summary>
    public void PlaceListener(Vector3 position, Quaternion rotation)
    {
        _ears = new ListenerPose(position, rotation, position);
        _isPlacedByHand = true;
    }

    public override void Dispose() => _output?.Dispose();

    internal void Add(AudioListener listener) => _listeners.Add(listener);
    internal void Remove(AudioListener listener) => _listeners.Remove(listener);

    /// <summary>A voice for the mixer. It comes back by itself when it has ended.</summary>
    internal Voice TakeVoice()
    {
        if (!_idleVoices.TryPop(out Voice? voice))
            voice = new Voice();
        Mixer.Voices.Add(voice);
        return voice;
    }

    protected internal override void OnRender()
    {
        if (!_isPlacedByHand && _listeners is [.., { Transform: var eye } listener])
            _ears = new ListenerPose(eye.Position, eye.Rotation, (listener.Carrier ?? eye).Position);
        _isPlacedByHand = false;
        _waited += Host.RealDelta;
        _passed += Host.Delta;
        if (NeedsRefresh || _waited >= RefreshTime)
            Refresh();
        Output.Advance(Host.RealDelta);
    }

    private void Refresh()
    {
        long start = Stopwatch.GetTimestamp();
        lock (Mixer.Gate)
        {
            TakeEndedVoices();
            UpdateSounds();
            ChooseAudible();
            VoiceCount = Mixer.Voices.Count;
        }

        // Nobody refers to them any more.
        foreach (Voice voice in _endedVoices)
            _idleVoices.Push(voice);
        _endedVoices.Clear();
        if (_waited > 0)
            UpdateLoad += ((float)(Stopwatch.GetElapsedTime(start).TotalSeconds / _waited) - UpdateLoad) / Smoothing;
        _waited = _passed = 0;
        NeedsRefresh = false;
    }

    private void TakeEndedVoices()
    {
        List<Voice> voices = Mixer.Voices;
        int left = 0;
        for (int i = 0; i < voices.Count; i++)
        {
            // Asked once only: the mixer may end one at this very moment.
            Voice voice = voices[i];
            if (voice.HasEnded)
            {
                voice.IsTakenBack = true;
                _endedVoices.Add(voice);
            }
            else
            {
                voices[left++] = voice;
            }
        }

        voices.RemoveRange(left, voices.Count - left);
    }

    private void UpdateSounds()
    {
        float master = IsMuted ? 0 : _buses[Master].Volume;
        _audible.Clear();
        for (int i = _sounds.Count - 1; i >= 0; i--)
        {
            PlayingSound sound = _sounds[i];
            sound.Update(_ears, master, (float)_passed, isTimeStill: Host.TimeScale == 0);
            if (sound.IsReleased && !sound.IsPlaying)
            {
                _sounds[i] = _sounds[^1];
                _sounds.RemoveAt(_sounds.Count - 1);
                _idleSounds.Push(sound);
            }
            else if (sound.AudibleVoices > 0)
            {
                _audible.Add(sound);
            }
        }
    }

    private void ChooseAudible()
    {
        _audible.Sort(static (a, b) =>
        {
            int byPriority = b.Event.Sound.Priority.CompareTo(a.Event.Sound.Priority);
            return byPriority != 0 ? byPriority : Rank(b).CompareTo(Rank(a));
        });

        foreach (PlayingSound sound in _audible)
            sound.Event.Heard = 0;
        HeardVoiceCount = 0;
        foreach (PlayingSound sound in _audible)
        {
            bool isHeard = sound.Event.Heard < sound.Event.Sound.Limit && HeardVoiceCount + sound.AudibleVoices <= MaxVoices;
            sound.SetAudible(isHeard);
            if (!isHeard)
                continue;

            sound.Event.Heard++;
            HeardVoiceCount += sound.AudibleVoices;
        }

        static float Rank(PlayingSound sound) => sound.IsHeard ? sound.Presence * VoiceStealingHysteresis : sound.Presence;
    }
}
