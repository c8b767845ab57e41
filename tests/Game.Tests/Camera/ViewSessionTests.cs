/*
 * Holds two view sessions of different owners against each other: the second is refused or
 * admitted over the first, and the HUD context follows the session admitted last. The state is
 * shared by the whole game instance, so the test ends with Reset and expects that no session
 * remains and that the context is Driving again.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class ViewSessionTests
{
    [Theory]
    [InlineData(EViewSessionKind.Killcam, EViewSessionKind.Photo, false)]
    [InlineData(EViewSessionKind.Killcam, EViewSessionKind.Observer, true)]
    [InlineData(EViewSessionKind.Photo, EViewSessionKind.FreeLook, false)]
    [InlineData(EViewSessionKind.Photo, EViewSessionKind.Killcam, true)]
    [InlineData(EViewSessionKind.Takeover, EViewSessionKind.Observer, false)]
    [InlineData(EViewSessionKind.Takeover, EViewSessionKind.RtsCommand, true)]
    public void Some_views_exclude_each_other(EViewSessionKind first, EViewSessionKind second, bool isAdmitted)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        object one = new(), other = new();
        Assert.True(ViewSessionService.TryBegin(one, first, presentHud: true));
        Assert.Equal(isAdmitted, ViewSessionService.TryBegin(other, second, presentHud: true));
        Assert.Equal(ViewSessionService.HudContextOf(isAdmitted ? second : first), GameModeManager.Instance.HudContext.Get());

        // A refused second owner has no session, so this End must change nothing; after an
        // admitted one, the context must fall back to the first.
        ViewSessionService.End(other);
        Assert.Equal(ViewSessionService.HudContextOf(first), GameModeManager.Instance.HudContext.Get());
        ViewSessionService.Reset();
        Assert.Equal((false, EBattleHudContext.Driving), (ViewSessionService.HasAnySession, GameModeManager.Instance.HudContext.Get()));
    }
}
