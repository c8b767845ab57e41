global using Vantrel.Protocol;
