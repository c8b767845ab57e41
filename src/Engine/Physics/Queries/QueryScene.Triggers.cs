namespace Vantrel.Engine;

public sealed partial class QueryScene
{
    private void RunTriggers() { }
    private void ForgetTriggers(Collider collider) { }
}
