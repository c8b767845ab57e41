using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class BuffTests
{
    [Theory]
    [InlineData("", 10)]
    [InlineData("+0.2", 12)]
    [InlineData("+0.2 +0.2", 14)]
    [InlineData("*0.2 *0.2", 14.4)]
    [InlineData("+0.2 *0.2", 14)]
    [InlineData("+-1", 0)]
    [InlineData("c5 +0.5", 22.5)]
    [InlineData("+0.5 0 *2", 0)]
    public void Buffs_add_up_and_multiply(string buffs, float expected)
    {
        var number = new BuffProperty();
        TestBuff[] all = [.. buffs.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(TestBuff.Parse)];
        foreach (TestBuff buff in all)
            number.AddBuff(buff);
        Assert.Equal(expected, number.GetBuffValue(10), 1e-4f);

        foreach (TestBuff buff in all)
            number.RemoveBuff(buff);
        Assert.Equal(10, number.GetBuffValue(10));
    }

    [Fact]
    public void Buffs_end_in_time_or_are_cut_short()
    {
        var unit = new BuffContainer();
        var ends = new List<string>();
        TestBuff Lasting(string name, float seconds) => new() { Duration = seconds, Ended = cut => ends.Add($"{name} {(cut ? "cut" : "over")}") };
        unit.AddBuff(Lasting("short", 0.6f));
        unit.AddBuff(Lasting("long", 60));

        // A listener may add a new buff when another ends.
        unit.OnBuffRemoved.AddListener(_ => { if (ends.Count == 1) unit.AddBuff(Lasting("next", 60)); });
        for (int i = 0; i < 2; i++)
            unit.QuarterTick(0.25f);
        Assert.Empty(ends);

        unit.QuarterTick(0.25f);
        unit.RemoveAllBuffs();
        Assert.Equal(["short over", "long cut", "next cut"], ends);
    }

    private sealed class TestBuff : IBuffCaster, IDurationBuffCaster
    {
        public Action<bool>? Ended { get; init; }
        public bool IsMultipleCoff { get; init; }
        public bool IsZeroBuff { get; init; }
        public float CoffValue { get; init; }
        public float ConstValue { get; init; }
        public float Duration { get; set; }
        public float MaxDuration { get; set; }

        /// <summary>
        /// Parses a buff: "+0.2" is added to the coefficient, "*0.2" is a factor of 1.2 in it, "c5" is added to the value itself, "0" sets it to zero.
        /// </summary>
        public static TestBuff Parse(string text) => text[0] switch
        {
            '+' => new() { CoffValue = Number(text) },
            '*' => new() { CoffValue = Number(text), IsMultipleCoff = true },
            'c' => new() { ConstValue = Number(text) },
            _ => new() { IsZeroBuff = true }
        };

        public string GetBuffDisplayName() => "test";
        public void ApplyBuff(IBuffReceiver receiver) { }
        public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => Ended?.Invoke(isInterrupt);
        public void OnQuarterTick(float deltaTime, out bool isDisposed) => isDisposed = false;

        private static float Number(string text) => float.Parse(text[1..], System.Globalization.CultureInfo.InvariantCulture);
    }
}
