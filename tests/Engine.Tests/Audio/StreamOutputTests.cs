/*
 * Drives a StreamOutput with simulated time against a fake sound card and a source that counts
 * blocks. Run lets the card play, feeds the output and advances it, 5 ms at a time. The test
 * unplugs the card, plugs it in again and then jams it, and checks that the source's time goes on
 * throughout.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class StreamOutputTests
{
    private const double Round = 0.005;

    [Fact]
    public void A_vanished_device_is_tried_again_while_time_passes()
    {
        var card = new Card();
        var source = new Counter();
        using var output = new StreamOutput(card);
        double now = 0;

        Run(1);
        Assert.InRange(source.Filled, 95, 110);
        Assert.Equal(0, source.Skipped);
        // The output must keep a few blocks queued, enough to bridge a late frame but not so many
        // that sounds lag.
        Assert.InRange(card.MostWaiting, 3 * Mixer.BlockLength, 5 * Mixer.BlockLength);

        card.IsThere = false;
        Run(10);
        Assert.InRange(source.Filled, 95, 110);
        // At about 100 blocks a second, 10 seconds without a card skip about 1000, while Filled
        // stays where it was.
        Assert.InRange(source.Skipped, 990, 1010);
        Assert.InRange(card.Tries, 3, 6);

        card.IsThere = true;
        Run(20);
        Assert.True(source.Filled > 250, "the sound should be back");

        // The output seems to be there but accepts no more data. Only after a while does it count as gone.
        card.IsStuck = true;
        (int tries, int passed) = (card.Tries, source.Filled + source.Skipped);
        Run(2);
        Assert.Equal(tries, card.Tries);
        Run(8);
        Assert.True(card.Tries > tries);
        // Ten seconds are about 1000 blocks. Up to 400 may be missing for the time before the
        // stuck card counts as gone.
        Assert.InRange(source.Filled + source.Skipped - passed, 600, 1010);

        void Run(double seconds)
        {
            for (double end = now + seconds; now < end; now += Round)
            {
                // The card plays 240 frames a round at 48000 a second, but never more than it
                // holds; a stuck one plays none.
                card.Waiting = Math.Max(0, card.Waiting - (card.IsStuck ? 0 : (int)(Round * Mixer.Rate)));
                output.Feed(source, now);
                output.Advance(Round);
            }
        }
    }

    private sealed class Counter : IAudioSource
    {
        public int Filled, Skipped;

        public void Fill(Span<float> block) => Filled++;
        public void Skip() => Skipped++;
    }

    private sealed class Card : ISoundCard
    {
        private int _waiting;

        /// <summary>
        /// Whether the sound server was gone when the output was opened. From then on, opening fails until <c>Renew</c> is called.
        /// </summary>
        private bool _isWorn;

        public bool IsThere = true, IsStuck;
        public int Tries, MostWaiting;

        public int Waiting
        {
            // -1 tells the output that the device is gone.
            get => IsThere ? _waiting : -1;
            set => _waiting = value;
        }

        public string? Open()
        {
            Tries++;
            _waiting = 0;
            // Stays set once opening has failed, so a returned card alone is not enough: the
            // output must call Renew before it opens again.
            _isWorn |= !IsThere;
            return _isWorn ? "nothing is plugged in" : null;
        }

        public bool Play(ReadOnlySpan<float> block)
        {
            // A block holds two values for each frame, one per ear, and waiting sound is counted
            // in frames.
            _waiting += block.Length / 2;
            MostWaiting = Math.Max(MostWaiting, _waiting);
            return IsThere;
        }

        public void Close() { }
        public void Renew() => _isWorn = false;
        public void Dispose() { }
    }
}
