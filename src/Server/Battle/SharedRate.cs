using GServerSharedLibs.Message;

namespace Vantrel.Server;

/// <summary>
/// How much the people of a room may send to each other in a second. Each has a small part of it to themselves, and all draw on the rest:
/// whoever sends most is the first to be refused, and nobody loses what their own vehicle needs.
/// </summary>
internal sealed class SharedRate(double perSecond, double burstSeconds, int people)
{
    private const double OwnPart = 1 / 3d;
    private const int Everybody = 0;

    private readonly ConnectionRateLimiter _own = NewLimiter(perSecond * OwnPart / people, burstSeconds), _common = NewLimiter(perSecond * (1 - OwnPart), burstSeconds);

    public bool TryConsume(uint person, int amount, double now)
    {
        long ticks = (long)(now * TimeSpan.TicksPerSecond);
        return _common.TryConsume(Everybody, amount, ticks, out _) || _own.TryConsume((int)person, amount, ticks, out _);
    }

    public void Remove(uint person) => _own.Remove((int)person);

    private static ConnectionRateLimiter NewLimiter(double perSecond, double burstSeconds) =>
        new(messagesPerSecond: 0, bytesPerSecond: perSecond, burstSeconds, violationsBeforeDrop: int.MaxValue);
}
