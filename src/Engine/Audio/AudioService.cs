using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Audio engine of a scene. Plays the events of sound banks, spatializes them for the listener, and chooses the loudest and most
/// important if there are too many; the others go on as virtual voices. Without a sound card everything goes on silently.
/// </summary>
public sealed partial class AudioService : SceneService
{
    /// <summary>Name of the master bus, which all other buses belong to.</summary>
    public const string Master = "vca:/Master";

    /// <summary>Greatest number of audible voices.</summary>
    public const int MaxVoices = 64;

    /// <summary>Gain below which a sound is not mixed at all: 66 dB below full scale.</summary>
    internal const float MinAudibleGain = 0.0005f;

    /// <summary>Among sounds of one priority, the audible ones count as louder by this factor, so that they keep their voices.</summary>
    private const float VoiceStealingHysteresis = 1.25f;

    /// <summary>
    /// Seconds between refreshes, in which every sound computes its parameters anew: every second frame at the usual rate. The
    /// mixer interpolates between them. A sound that has just started does not wait for the next refresh.
    /// </summary>
    private const double RefreshTime = 0.03;

    /// <summary>Number of refreshes over which the load is averaged.</summary>
    private const float Smoothing = 50;

    private readonly List<AudioListener> _listeners = [];
    private readonly List<PlayingSound> _sounds = [], _audible = [];
    private readonly Stack<PlayingSound> _idleSounds = new();
    private readonly Stack<Voice> _idleVoices = new();
    private readonly List<Voice> _endedVoices = [];
    private ListenerPose _ears = new(Vector3.Zero, Quaternion.Identity, Vector3.Zero);
    private bool _isPlacedByHand;

    // Seconds since the last refresh, in real time and in game time.
    private double _waited, _passed;
    private IAudioOutput? _output;

    /// <summary>Silences the output. Sounds continue.</summary>
    public bool IsMuted { get; set; }

    /// <summary>Whether all sounds are paused.</summary>
    public bool IsPaused
    {
        get => Mixer.IsPaused;
        set => Mixer.IsPaused = value;
    }

    /// <summary>Output of the mixed sound. By default the sound card; in a scene with stepped time none.</summary>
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

    /// <summary>Number of playing voices, and of the audible ones among them.</summary>
    public int VoiceCount { get; private set; }
    public int HeardVoiceCount { get; private set; }

    /// <summary>Fraction of the scene's time that computing the sounds' parameters takes, 0 to 1.</summary>
    public float UpdateLoad { get; private set; }

    /// <summary>Names of all playing events, for debugging.</summary>
    public IEnumerable<string> PlayingEvents => _sounds.Where(static sound => sound.IsPlaying).Select(static sound => sound.Event.Sound.Name);

    /// <summary>Random numbers for the choice of recordings and for their pitch. Separate from those of the game rules.</summary>
    internal Rand Random { get; } = new(1);

    /// <summary>Whether a sound was started since the last refresh.</summary>
    internal bool NeedsRefresh { get; set; }

    protected internal override void OnStart() => Output = Host.IsStepped ? new NullOutput() : new StreamOutput(new SdlSoundCard());

    /// <summary>Creates an instance of an event. The caller must give it back with <see cref="SoundInstance.Release"/>.</summary>
    /// <param name="guid">GUID of the event.</param>
    /// <returns>An invalid instance if no loaded bank has the event.</returns>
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

    /// <summary>Sets the listener's pose. Overrides all <see cref="AudioListener"/>s for this frame.</summary>
    public void PlaceListener(Vector3 position, Quaternion rotation)
    {
        _ears = new ListenerPose(position, rotation, position);
        _isPlacedByHand = true;
    }

    public override void Dispose() => _output?.Dispose();

    internal void Add(AudioListener listener) => _listeners.Add(listener);
    internal void Remove(AudioListener listener) => _listeners.Remove(listener);

    /// <summary>Takes a voice from the pool and adds it to the mixer. The voice returns to the pool by itself when it has ended.</summary>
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

        // Return the ended voices to the pool: no sound refers to them any more.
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
            // Read HasEnded only once, because the mixer may end a voice at this very moment.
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
