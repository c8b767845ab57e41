using Xunit;

// The managers of the game live once in a process, and the interface toolkit belongs to the thread that set it up.
// A single collection on a single thread (see xunit.runner.json) keeps every test there, one after another.
[assembly: CollectionBehavior(CollectionBehavior.CollectionPerAssembly)]
