export class EventEmitter {
  addListener() {
    return { remove: () => {} }
  }
  removeListener() {}
  removeAllListeners() {}
  emit() {}
  listenerCount() {
    return 0
  }
}

export class SharedObject extends EventEmitter {
  release() {}
}
