export const tmpdir = () => "/tmp"
