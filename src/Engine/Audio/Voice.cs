namespace Vantrel.Engine;

/// <summary>
/// Plays one channel of a recording. The scene sets its parameters, and only the mixer advances it. It must not be reused before
/// it <see cref="HasEnded"/>.
/// </summary>
internal sealed class Voice
{
    /// <summary>Maximum delay of an ear in samples: a little more than sound needs to travel around the head.</summary>
    public const int MaxDelaySamples = 40;

    /// <summary>Fraction of a change of pitch that is applied in one block.</summary>
    private const float PitchFollow = 0.4f;

    /// <summary>The end of the last block, for the ear with the delay, followed by the current block.</summary>
    private readonly float[] _delayLine = new float[MaxDelaySamples + Mixer.BlockLength];
    private short[] _data = [];

    /// <summary>Positions in the recording, in samples as 32.32 fixed point.</summary>
    private long _length, _position;
    private float _rate;
    private int _blocksToWait;
    private volatile bool _loops;
    private bool _isNew;

    /// <summary>Parameters at the end of the last block.</summary>
    private VoiceParameters _now;
    private float _fade;
    private float _lowPass;
    private bool _isOver;
    private volatile bool _hasEnded;

    /// <summary>Parameters to reach. Written and read under the mixer's lock.</summary>
    public VoiceParameters Target;

    /// <summary>The mixer's copy of <see cref="Target"/> for one block.</summary>
    public VoiceParameters Next;

    /// <summary>Whether the scene has seen that the voice ended, and will reuse it.</summary>
    public bool IsTakenBack;

    /// <summary>Whether the recording is over, or has faded out. The mixer then no longer touches the voice.</summary>
    public bool HasEnded => _hasEnded;

    /// <summary>Starts a recording from its beginning.</summary>
    /// <param name="sample">The recording.</param>
    /// <param name="channel">Index of its channel.</param>
    /// <param name="loops">Repeats the recording.</param>
    /// <param name="delay">Seconds until it begins.</param>
    public void Begin(SoundSample sample, int channel, bool loops, float delay)
    {
        _data = sample.Channels[channel];
        _length = (long)sample.Length << 32;
        _rate = (float)sample.Rate / Mixer.Rate;
        _position = 0;
        _blocksToWait = (int)Math.Round(delay / Mixer.BlockSeconds);
        _loops = loops;
        _isNew = true;
        _now = Target = default;
        _fade = 1;
        _hasEnded = _isOver = IsTakenBack = false;
    }

    /// <summary>Ends a loop after its current round.</summary>
    public void EndLoop() => _loops = false;

    /// <summary>Mixes the next block.</summary>
    /// <param name="output">Null if the output is silent.</param>
    public void Play(MixBlock? output)
    {
        if (_blocksToWait > 0)
        {
            _blocksToWait--;
            return;
        }

        _fade = MathF.Max(0, _fade - Next.Fading);
        VoiceParameters next = Next.At(Next.IsPaused ? 0 : _fade);
        if (_isNew)
            BeginAt(next);

        // Layers of one sound must keep in step, audible or not: their pitch changes alike, and they pause at the same moment.
        next.Pitch = _now.Pitch + (next.Pitch - _now.Pitch) * PitchFollow;
        if (!next.IsPaused || !_now.IsPaused)
        {
            if (output is null || next.IsSilent && _now.IsSilent)
                Advance(next);
            else
                Mix(next, output);
        }

        // Must come last: from here on the scene may reuse the voice.
        if (_isOver || _fade <= 0)
            _hasEnded = true;
    }

    private void BeginAt(VoiceParameters first)
    {
        // A one-shot must have its attack. A loop may start anywhere in its wave, so it fades in.
        _now = _loops ? first.At(0) : first;
        _isNew = false;
        ClearDelayLine();
    }

    private void Advance(VoiceParameters next)
    {
        ClearDelayLine();
        _position += Step * Mixer.BlockLength;
        _now = next;
        if (_position < _length)
            return;

        if (_loops)
            _position %= _length;
        else
            _isOver = true;
    }

    private void Mix(VoiceParameters next, MixBlock ears)
    {
        Read(_delayLine.AsSpan(MaxDelaySamples), Step, next.Brightness);

        Add(_now.Left, next.Left, _now.LeftDelay, next.LeftDelay, ears.Left);
        Add(_now.Right, next.Right, _now.RightDelay, next.RightDelay, ears.Right);
        Add(_now.ReverbSend, next.ReverbSend, 0, 0, ears.ReverbSend);
        _delayLine.AsSpan(Mixer.BlockLength).CopyTo(_delayLine);
        _now = next;
    }

    private long Step => (long)((double)(_now.Pitch * _rate) * (1L << 32));

    /// <summary>Clears the oldest samples. After a time in which the voice was inaudible, they would crack.</summary>
    private void ClearDelayLine()
    {
        _delayLine.AsSpan(0, MaxDelaySamples).Clear();
        _lowPass = 0;
    }

    /// <summary>Resamples at the current pitch with Catmull-Rom interpolation, and applies a one-pole low-pass filter.</summary>
    private void Read(Span<float> block, long step, float brightness)
    {
        while (block.Length > 0)
        {
            int count = (int)Math.Min(block.Length, (_length - _position + step - 1) / step);
            Read(block[..count], step, brightness, 1 - brightness);
            block = block[count..];
            if (_position < _length)
                continue;

            if (!_loops)
            {
                block.Clear();
                _isOver = true;
                return;
            }

            _position %= _length;
        }
    }

    // The mixer spends most of its time here. It uses plain pointers, and one pass for both steps: the CPU reads the next sample while the
    // filter waits for its last value.
    private unsafe void Read(Span<float> block, long step, float brightness, float rest)
    {
        const float fraction = 1f / (1L << 32);
        long position = _position;
        float soft = _lowPass;
        fixed (short* data = _data)
        {
            for (int i = 0; i < block.Length; i++)
            {
                short* near = data + (position >> 32);
                float t = (uint)position * fraction, a = near[0], b = near[1], c = near[2], d = near[3];
                float value = b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
                soft = soft * rest + value * brightness;
                block[i] = soft;
                position += step;
            }
        }

        _position = position;
        _lowPass = soft;
    }

    private void Add(float from, float to, int delayBefore, int delay, Span<float> ear)
    {
        if (from == 0 && to == 0)
            return;

        ReadOnlySpan<float> sound = _delayLine;
        if (delayBefore == delay)
        {
            MixMath.AddRamp(sound[(MaxDelaySamples - delay)..], from, to, ear);
            return;
        }

        // The source has moved around the head: crossfade between the two delays.
        MixMath.AddRamp(sound[(MaxDelaySamples - delayBefore)..], from, 0, ear);
        MixMath.AddRamp(sound[(MaxDelaySamples - delay)..], 0, to, ear);
    }
}
